import { hasConfiguredApiUrl } from '../../core/config/config.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import type { Refusal } from '../../ui/hooks/useForm.ts';
import { done, type Notice, notice, post, textOf } from './notice.ts';

const t = i18n.t;

export interface ResetForm {
  /** Or the user name. */
  email: string;
  code: string;
  password: string;
  repeated: string;
}

const refuse = (body: string, ...fields: (keyof ResetForm)[]): Refusal<keyof ResetForm> => ({
  title: t('common.error'),
  body,
  fields,
});

export const checkResetRequest = ({ email }: ResetForm) =>
  email.trim() === '' ? refuse(t('app.account.reset.identifierMissing'), 'email') : null;

export function checkReset({ email, code, password, repeated }: ResetForm) {
  const given = { email: email.trim(), code: code.trim(), password, repeated };
  const empty = (Object.keys(given) as (keyof ResetForm)[]).filter((name) => given[name] === '');
  if (empty.length > 0) return refuse(t('register.errors.missingFields'), ...empty);
  if (password !== repeated) return refuse(t('app.account.reset.mismatch'), 'repeated');
  if (password.length < 6) return refuse(t('account.passwordShortBody'), 'password');
  return null;
}

async function ask(path: string, body: object, success: string, log: string): Promise<Notice> {
  if (!hasConfiguredApiUrl()) return notice(t('login.connection.title'), t('app.account.noServer'));
  try {
    const { ok, status, data } = await post(path, body);
    if (!data) return notice(t('register.dataError.title'), t('register.dataError.body'));
    const message = textOf(data.message);
    if (ok && data.success === true) return done(t('login.success.title'), message ?? success);
    return notice(t('common.error'), message ?? t('register.serverError.body', { status }));
  } catch (error) {
    console.warn(log, error);
    return notice(t('login.connection.title'), t('login.connection.body'));
  }
}

const addressOf = (email: string) => email.trim().toLowerCase();

/** Requests the mail with the password reset code. */
export const requestResetCode = ({ email }: ResetForm) =>
  ask(
    '/auth/forgot-password/request',
    { email: addressOf(email) },
    t('app.server.resetCodeSent'),
    'Sifre sifirlama kodu isteme hatasi:',
  );

export const resetPassword = ({ email, code, password }: ResetForm) =>
  ask(
    '/auth/forgot-password/confirm',
    { email: addressOf(email), code: code.trim(), newPassword: password },
    t('app.server.passwordRenewed'),
    'Sifre sifirlama tamamlama hatasi:',
  );
