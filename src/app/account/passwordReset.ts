import { hasConfiguredApiUrl } from '../../core/config/config.ts';
import type { Refusal } from '../../ui/hooks/useForm.ts';
import { done, type Notice, notice, post, textOf } from './notice.ts';

export interface ResetForm {
  email: string;
  code: string;
  password: string;
  repeated: string;
}

const refuse = (body: string, ...fields: (keyof ResetForm)[]): Refusal<keyof ResetForm> => ({
  title: 'Hata',
  body,
  fields,
});

export const checkResetRequest = ({ email }: ResetForm) =>
  email.trim() === '' ? refuse('Lutfen e-posta adresinizi girin.', 'email') : null;

export function checkReset({ email, code, password, repeated }: ResetForm) {
  const given = { email: email.trim(), code: code.trim(), password, repeated };
  const empty = (Object.keys(given) as (keyof ResetForm)[]).filter((name) => given[name] === '');
  if (empty.length > 0) return refuse('Lutfen tum alanlari doldurun.', ...empty);
  if (password !== repeated) return refuse('Yeni sifreler birbiriyle ayni olmali.', 'repeated');
  if (password.length < 6) return refuse('Yeni sifre en az 6 karakter olmali.', 'password');
  return null;
}

async function ask(path: string, body: object, success: string, log: string): Promise<Notice> {
  if (!hasConfiguredApiUrl()) return notice('Baglanti Hatasi', 'Backend adresi ayarli degil.');
  try {
    const { ok, status, data } = await post(path, body);
    if (!data) return notice('Veri Hatasi', 'Sunucudan gecersiz veri alindi.');
    const message = textOf(data.message);
    if (ok && data.success === true) return done('Basarili', message ?? success);
    return notice('Hata', message ?? `HTTP ${status} hatasi olustu.`);
  } catch (error) {
    console.warn(log, error);
    return notice('Baglanti Hatasi', 'Sunucuya ulasilamadi. Lutfen tekrar deneyin.');
  }
}

const addressOf = (email: string) => email.trim().toLowerCase();

/** Has a code mailed to whoever forgot the password. */
export const requestResetCode = ({ email }: ResetForm) =>
  ask(
    '/auth/forgot-password/request',
    { email: addressOf(email) },
    'Sifre sifirlama kodu e-posta adresinize gonderildi.',
    'Sifre sifirlama kodu isteme hatasi:',
  );

export const resetPassword = ({ email, code, password }: ResetForm) =>
  ask(
    '/auth/forgot-password/confirm',
    { email: addressOf(email), code: code.trim(), newPassword: password },
    'Sifreniz yenilendi.',
    'Sifre sifirlama tamamlama hatasi:',
  );
