import type { Mail } from '../mail/mail.ts';

const mail =
  (subject: string, ...lines: string[]) =>
  (to: string, code: string): Mail => ({
    to,
    subject,
    text: lines.join('\n').replaceAll('CODE', code),
  });

export const registrationMail = mail(
  'Velmora onay kodunuz',
  'Velmora onay kodunuz: CODE',
  'Kod 24 saat geçerlidir. Kaydı siz yapmadıysanız bu iletiyi silebilirsiniz.',
  '',
  'Your Velmora confirmation code: CODE',
  'It is valid for 24 hours. If you did not register, ignore this message.',
);

export const passwordMail = mail(
  'Velmora şifre sıfırlama kodunuz',
  'Velmora şifre sıfırlama kodunuz: CODE',
  'Kod 15 dakika geçerlidir. Kimseyle paylaşmayın. İstek sizden gelmediyse şifreniz değişmedi.',
  '',
  'Your Velmora password reset code: CODE',
  'It is valid for 15 minutes. Share it with nobody. If you did not ask for it, your password is unchanged.',
);

export const deletionMail = mail(
  'Velmora hesap silme kodunuz',
  'Velmora hesabınızı silmek için kodunuz: CODE',
  'Kod 15 dakika geçerlidir. İstek sizden gelmediyse hesabınız olduğu gibi duruyor.',
  '',
  'Your code to delete your Velmora account: CODE',
  'It is valid for 15 minutes. If you did not ask for it, your account stays as it is.',
);
