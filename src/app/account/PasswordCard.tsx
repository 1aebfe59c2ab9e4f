import { useTranslation } from 'react-i18next';
import { HttpError, sifreDegistir } from '../../core/clients/restClient.ts';
import { phone } from '../../phone/index.ts';
import { Form } from '../../ui/forms/Form.tsx';
import { PasswordField } from '../../ui/forms/PasswordField.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useForm } from '../../ui/hooks/useForm.ts';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import type { Account } from './accountProfile.ts';
import { textOf } from './notice.ts';
import { checkPasswordChange } from './passwordChange.ts';

const messageOf = (reply: unknown) => textOf((reply as { message?: unknown } | null)?.message);

const EMPTY = { current: '', changed: '', repeated: '' };

export function PasswordCard({ account }: { account: Account }) {
  const { t } = useTranslation();
  const form = useForm(EMPTY);
  const tell = (what: string, more?: string) =>
    phone.dialogs.alert(t(`account.${what}Title`), [t(`account.${what}Body`), more].filter(Boolean).join('\n\n'));

  const changePassword = () => {
    const refusal = checkPasswordChange(form.texts);
    if (refusal) {
      const [title, body] = [t(`account.${refusal.reason}Title`), t(`account.${refusal.reason}Body`)];
      return form.refuse({ title, body, fields: refusal.fields });
    }
    return form.send(async () => {
      const { userId, login } = account;
      const { current, changed } = form.texts;
      try {
        const reply = await sifreDegistir({ userId, login, mevcutSifre: current.trim(), yeniSifre: changed.trim() });
        form.write(EMPTY);
        void tell('passwordUpdated', messageOf(reply));
      } catch (error) {
        console.warn('Sifre guncelleme hatasi', error);
        // Only this refusal is about the password that was typed. Of the others, such as too many tries, the server tells.
        if (error instanceof HttpError && [200, 400].includes(error.status)) return void tell('passwordUpdateFailed');
        const reason = error instanceof HttpError && messageOf(error.data);
        if (reason) return void phone.dialogs.alert(t('account.passwordUpdateFailedTitle'), reason);
        // The password may have changed: perhaps only the reply was lost.
        void phone.dialogs.alert(t('login.connection.title'), t('app.social.unreachable'));
      }
    });
  };

  return (
    <SectionCard title={t('account.passwordTitle')} hint={t('account.passwordBody')}>
      <Form needsServer form={form} onSubmit={changePassword}>
        {/* Tells password managers whose password it is. */}
        <input type="text" autoComplete="username" value={account.login} readOnly hidden />
        <PasswordField
          label={t('account.currentPasswordPlaceholder')}
          autoComplete="current-password"
          readOnly={form.isBusy}
          {...form.field('current')}
        />
        <PasswordField
          label={t('account.newPasswordPlaceholder')}
          autoComplete="new-password"
          readOnly={form.isBusy}
          {...form.field('changed')}
        />
        <PasswordField
          label={t('account.repeatPasswordPlaceholder')}
          autoComplete="new-password"
          hint=""
          readOnly={form.isBusy}
          {...form.field('repeated')}
        />
        <RaisedButton type="submit" busy={form.isBusy} busyLabel={t('account.updatingPassword')}>
          {t('account.changePasswordAction')}
        </RaisedButton>
      </Form>
    </SectionCard>
  );
}
