import { useState } from 'react';
import { i18n } from '../../core/i18n/i18n.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import { COUNTRY_OPTIONS, type CountryOption, getCountryCodeFromValue } from '../../shared/countries.ts';
import { useForm } from '../../ui/hooks/useForm.ts';
import { AVATAR_OPTIONS } from './avatars.ts';
import { register } from './registration.ts';

const TURKEY = COUNTRY_OPTIONS.find(({ code }) => code === getCountryCodeFromValue('tr')) as CountryOption;

export function useRegistration(email = '') {
  const navigation = useAppNavigation();
  const form = useForm({ name: '', email, password: '' });
  const [country, setCountry] = useState(TURKEY);
  const [avatar, setAvatar] = useState(AVATAR_OPTIONS[0]);
  const [hasConsented, setConsented] = useState(false);
  const [isConsentMissing, setConsentMissing] = useState(false);

  const toggleConsent = (given: boolean) => {
    setConsented(given);
    setConsentMissing(false);
  };

  const handleRegister = () => {
    const empty = (['name', 'email', 'password'] as const).filter((name) => form.texts[name] === '');
    if (empty.length > 0) {
      const [title, body] = [i18n.t('register.errors.title'), i18n.t('register.errors.missingFields')];
      return form.refuse({ title, body, fields: empty });
    }
    if (!hasConsented) {
      setConsentMissing(true);
      return form.refuse({
        title: i18n.t('app.account.consentTitle'),
        body: i18n.t('app.account.consentMissing'),
        fields: [],
      });
    }
    return form.send(async () => {
      const { title, body, done } = await register({ ...form.texts, country, avatar });
      const openConfirmation = () => navigation.replace('EmailOnay', { email: form.texts.email });
      void phone.dialogs.alert(title, body, done && [{ text: i18n.t('common.ok'), onPress: openConfirmation }]);
    });
  };

  return {
    form,
    country,
    setCountry,
    avatar,
    setAvatar,
    hasConsented,
    toggleConsent,
    consentError: isConsentMissing && i18n.t('app.account.consentMissing'),
    handleRegister,
  };
}
