import { useTranslation } from 'react-i18next';
import { refreshProfile } from '../../core/records/account/profile.ts';
import { phone } from '../../phone/index.ts';
import { isDemoId } from '../../shared/demoUser.ts';
import { Form } from '../../ui/forms/Form.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { TextField } from '../../ui/forms/TextField.tsx';
import { useForm } from '../../ui/hooks/useForm.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { AccountHint } from '../../ui/layout/AccountHint.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { AppRatingCard } from './AppRatingCard.tsx';
import { AvatarPicker } from './AvatarPicker.tsx';
import {
  type Account,
  NO_ACCOUNT,
  openAccountDeletion,
  readAccount,
  saveAvatar,
  saveUserName,
} from './accountProfile.ts';
import type { AvatarOption } from './avatars.ts';
import { EmployerCard } from './EmployerCard.tsx';
import css from './HesabimEkrani.module.css';
import { PasswordCard } from './PasswordCard.tsx';

export default function HesabimEkrani() {
  const { t } = useTranslation();
  const status = useScreenData({ read: readAccount, refresh: ({ id }) => refreshProfile(id) });
  const account = status.data;
  const isDemo = isDemoId(account?.userId);

  const chooseAvatar = async (avatar: AvatarOption) => {
    await saveAvatar(avatar).then(
      () => void phone.dialogs.alert(t('account.avatarSavedTitle'), t('account.avatarSavedBody')),
      (error) => console.warn('[Account] avatar not saved:', error),
    );
    await status.reread();
  };

  return (
    <ScreenBody eyebrow={t('account.eyebrow')} title={t('account.title')} subtitle={t('account.subtitle')}>
      <SectionCard title={t('account.avatarTitle')} hint={t('account.avatarBody')}>
        <AvatarPicker
          label={t('account.avatarTitle')}
          selected={(account ?? NO_ACCOUNT).avatar}
          onSelect={(avatar) => void chooseAvatar(avatar)}
        />
      </SectionCard>
      <AppRatingCard />
      {account ? (
        <>
          {isDemo && (
            <SectionCard>
              <AccountHint />
            </SectionCard>
          )}
          <SettingsCard key={account.userId} account={account} onRenamed={status.reread} />
          {!isDemo && <EmployerCard isEmployee={account.isEmployee} onLeft={status.reread} />}
        </>
      ) : (
        <PendingState of={status} />
      )}
      {account && !isDemo && <PasswordCard account={account} />}
    </ScreenBody>
  );
}

function SettingsCard({ account, onRenamed }: { account: Account; onRenamed: () => Promise<void> }) {
  const { t, i18n } = useTranslation();
  const form = useForm({ name: account.name });
  const isDemo = isDemoId(account.userId);
  const signInNames = ({ login, username }: Account) =>
    new Intl.ListFormat(i18n.language, { type: 'disjunction' }).format([login, username].filter(Boolean));

  const outcomeOf = (name: string, username: string | null) => {
    if (isDemo || username === name) return t('account.usernameSavedBody');
    if (username === null) return t('app.account.nameWaiting');
    return t('app.account.nameOnly', { names: signInNames({ ...account, username }) });
  };

  const saveName = () => {
    const name = form.texts.name.trim();
    if (name === '') {
      const [title, body] = [t('account.usernameRequiredTitle'), t('account.usernameRequiredBody')];
      return form.refuse({ title, body, fields: ['name'] });
    }
    return form.send(async () => {
      const username = await saveUserName(account, name);
      await onRenamed();
      void phone.dialogs.alert(t('account.savedTitle'), outcomeOf(name, username));
    });
  };

  return (
    <SectionCard title={t('account.accountSettingsTitle')} hint={t('account.accountSettingsBody')}>
      <Form form={form} onSubmit={saveName}>
        <TextField
          label={t('account.usernamePlaceholder')}
          autoComplete="nickname"
          autoCapitalize="none"
          readOnly={form.isBusy}
          hint={!isDemo && t('app.account.signsIn', { names: signInNames(account) })}
          {...form.field('name')}
        />
        <RaisedButton type="submit" busy={form.isBusy} busyLabel={t('profileScreen.saving')}>
          {t('account.saveUsername')}
        </RaisedButton>
      </Form>
      {!isDemo && (
        <div className={css.deletion}>
          <h3>{t('account.deleteLinkTitle')}</h3>
          <p>{t('account.deleteLinkBody')}</p>
          <RaisedButton look="soft" tone="light" onClick={openAccountDeletion}>
            {t('account.deleteLinkAction')}
          </RaisedButton>
        </div>
      )}
    </SectionCard>
  );
}
