import { hasConfiguredApiUrl } from '../../core/config/config.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { done, type Notice, notice, post, textOf } from './notice.ts';

const t = i18n.t;

const trimmed = (email: string) => email.trim().toLowerCase();

let signUp: { email: string; password: string } | undefined;

/** Remembers the password of a sign-up that waits for its code, until the page is closed. The code needs it. */
export function keepPassword(email: string, password: string): void {
  signUp = { email: trimmed(email), password };
}

/** Confirms an e-mail address with the mailed code. When `unconfirmed`, a sign-in comes first: it keeps the password. */
export async function confirmEmail(email: string, code: string): Promise<Notice> {
  if (!hasConfiguredApiUrl()) return notice(t('login.connection.title'), t('app.account.noServer'));
  try {
    const password = signUp?.email === trimmed(email) ? signUp.password : undefined;
    const { ok, status, data } = await post('/confirm.php', { email, code, password });
    if (!data) return notice(t('register.dataError.title'), t('register.dataError.body'));
    const message = textOf(data.msg ?? data.message);
    if (!ok) return notice(t('app.account.serverError'), message ?? t('register.serverError.body', { status }));
    if (data.success === true) {
      signUp = undefined;
      return done(t('register.success.title'), t('app.server.confirmed'));
    }
    const refused = notice(t('login.errors.title'), message ?? t('app.server.wrongCode'));
    return password ? refused : { ...refused, unconfirmed: true };
  } catch (error) {
    console.warn('Onay hatasi:', error);
    return notice(t('login.connection.title'), t('register.connection.body'));
  }
}
