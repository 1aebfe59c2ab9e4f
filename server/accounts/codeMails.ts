import type { Language } from '../i18n/texts.ts';
import { composeMail } from '../mail/mail.ts';

function codeMail(purpose: 'register' | 'password' | 'deletion') {
  const texts = `app.server.mail.${purpose}` as const;
  return (language: Language, to: string, code: string) =>
    composeMail(language, to, [`${texts}.subject`, `${texts}.code`, `${texts}.note`], { code });
}

export const registrationMail = codeMail('register');
export const passwordMail = codeMail('password');
export const deletionMail = codeMail('deletion');
