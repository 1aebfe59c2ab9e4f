import { useEffect, useEffectEvent, useState } from 'react';
import { i18n } from '../../core/i18n/i18n.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import { useForm } from '../../ui/hooks/useForm.ts';
import { offerToSetUp } from './newPhone.ts';
import type { Notice } from './notice.ts';
import { prepareGoogleSignIn, signInWithGoogle, signInWithLink, signInWithPassword } from './signIn.ts';
import { takeReturnedLink } from './signInLink.ts';

export function useLogin(email = '') {
  const navigation = useAppNavigation();
  const form = useForm({ identifier: email, password: '' });
  const [isGooglePending, setGooglePending] = useState(false);
  const identifier = form.texts.identifier.trim();

  // The screens below may still show the previous user: none of them is left to go back to.
  const openHome = () => navigation.reset({ index: 0, routes: [{ name: 'AnaSayfaCanliEntegre' }] });

  const finish = (notice: Notice | null) => {
    if (notice?.done) openHome();
    if (notice?.unconfirmed) navigation.navigate('EmailOnay', { email: identifier });
    if (notice) void phone.dialogs.alert(notice.title, notice.body);
    if (notice?.isNewPhone) void offerToSetUp();
  };

  const handleSocialUrl = useEffectEvent(async (link: string) => {
    finish(await signInWithLink(link));
    setGooglePending(false);
  });

  const start = useEffectEvent(async () => {
    const isSignedIn = await phone.store.get('userToken').catch((error) => {
      console.warn('Otomatik giriş hatası:', error);
      return null;
    });
    if (isSignedIn) return openHome();
    prepareGoogleSignIn();
    const link = await takeReturnedLink();
    if (link) await handleSocialUrl(link);
  });

  useEffect(() => {
    void start();
    const listening = phone.links.onLink((link) => void handleSocialUrl(link));
    return () => listening.remove();
  }, []);

  const handleLogin = () => {
    const empty = (['identifier', 'password'] as const).filter((name) => form.texts[name].trim() === '');
    if (empty.length > 0) {
      const [title, body] = [i18n.t('login.errors.title'), i18n.t('login.errors.missingCredentials')];
      return form.refuse({ title, body, fields: empty });
    }
    return form.send(async () => finish(await signInWithPassword(identifier, form.texts.password)));
  };

  const handleGoogleLogin = async () => {
    setGooglePending(true);
    finish(await signInWithGoogle());
    setGooglePending(false);
  };

  const openPasswordReset = () =>
    navigation.navigate('SifremiUnuttum', identifier === '' ? undefined : { email: identifier });

  return { form, isGooglePending, handleLogin, handleGoogleLogin, openPasswordReset };
}
