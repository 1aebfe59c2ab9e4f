import { useTranslation } from 'react-i18next';
import { type ScreenProps, useAppNavigation } from '../../core/navigation/routes.ts';
import { CheckRow } from '../../ui/forms/CheckRow.tsx';
import { EmailField } from '../../ui/forms/EmailField.tsx';
import { Form } from '../../ui/forms/Form.tsx';
import { LinkButton } from '../../ui/forms/LinkButton.tsx';
import { PasswordField } from '../../ui/forms/PasswordField.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { TextField } from '../../ui/forms/TextField.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { AccountHead } from './AccountHead.tsx';
import { AvatarPicker } from './AvatarPicker.tsx';
import { CountryPicker } from './CountryPicker.tsx';
import { LegalText } from './LegalText.tsx';
import { useRegistration } from './useRegistration.ts';

export default function KayitOl({ route }: ScreenProps<'KayitOl'>) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const registration = useRegistration(route.params?.email);
  const { form } = registration;
  return (
    <ScreenBody narrow>
      <AccountHead title={t('auth.signup')} subtitle={t('register.subtitle')} />
      <Form needsServer form={form} onSubmit={registration.handleRegister}>
        <SectionCard>
          <TextField label={t('register.name')} autoComplete="name" autoCapitalize="words" {...form.field('name')} />
          <EmailField label={t('auth.email')} autoComplete="email" {...form.field('email')} />
          <PasswordField label={t('auth.password')} autoComplete="new-password" {...form.field('password')} />
        </SectionCard>
        <SectionCard title={t('register.country')}>
          <CountryPicker
            label={t('register.country')}
            selected={registration.country}
            onSelect={registration.setCountry}
          />
        </SectionCard>
        <SectionCard title={t('register.avatar')}>
          <AvatarPicker label={t('register.avatar')} selected={registration.avatar} onSelect={registration.setAvatar} />
        </SectionCard>
        <SectionCard>
          <CheckRow
            checked={registration.hasConsented}
            error={registration.consentError}
            onChange={registration.toggleConsent}
          >
            <LegalText text={t('app.account.consent')} />
          </CheckRow>
          <RaisedButton
            type="submit"
            wide
            busy={form.isBusy}
            tone={registration.hasConsented ? 'blue' : 'light'}
            style={registration.hasConsented ? undefined : { background: 'var(--blue-soft)' }}
          >
            {t('auth.signup')}
          </RaisedButton>
        </SectionCard>
      </Form>
      <LinkButton onClick={() => navigation.navigate('Login')}>{t('register.alreadyHaveAccount')}</LinkButton>
      <LinkButton onClick={() => navigation.navigate('DavetKullan')}>{t('app.invite.haveCode')}</LinkButton>
    </ScreenBody>
  );
}
