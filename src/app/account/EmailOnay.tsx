import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import { isAccountEmail } from '../../shared/demoUser.ts';
import { EmailField } from '../../ui/forms/EmailField.tsx';
import { Form } from '../../ui/forms/Form.tsx';
import { LinkButton } from '../../ui/forms/LinkButton.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useForm } from '../../ui/hooks/useForm.ts';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { AccountHead } from './AccountHead.tsx';
import { CodeField } from './CodeField.tsx';
import { confirmEmail } from './confirmation.ts';

export default function EmailOnay({ route }: { route: { params?: { email?: string } } }) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  // The Next button brings the demo user's address, and nobody can confirm that.
  const registered = isAccountEmail(route.params?.email) ? route.params?.email : undefined;
  const form = useForm({ email: registered ?? '', code: '' });

  const handleConfirm = () => {
    const { email, code } = form.texts;
    if (email.trim() === '') {
      const body = t('app.account.reset.emailMissing');
      return form.refuse({ title: t('login.errors.title'), body, fields: ['email'] });
    }
    if (code === '') {
      const body = t('app.account.confirm.missing');
      return form.refuse({ title: t('login.errors.title'), body, fields: ['code'] });
    }
    return form.send(async () => {
      const { title, body, done, unconfirmed } = await confirmEmail(email, code);
      void phone.dialogs.alert(title, body);
      if ((done || unconfirmed) && navigation.isFocused()) navigation.replace('Login', { email: email.trim() });
    });
  };

  return (
    <ScreenBody narrow>
      <AccountHead
        brand={t('common.appName')}
        title={t('app.account.confirm.title')}
        subtitle={registered && t('app.account.confirm.subtitle', { email: registered })}
      />
      <SectionCard>
        <Form needsServer form={form} onSubmit={handleConfirm}>
          {!registered && <EmailField label={t('auth.email')} autoComplete="email" {...form.field('email')} />}
          <CodeField label={t('app.account.confirm.code')} {...form.field('code')} />
          <RaisedButton type="submit" wide busy={form.isBusy}>
            {t('app.account.confirm.submit')}
          </RaisedButton>
          <LinkButton onClick={() => navigation.navigate('KayitOl', { email: form.texts.email })}>
            {t('app.account.confirm.noCode')}
          </LinkButton>
        </Form>
      </SectionCard>
    </ScreenBody>
  );
}
