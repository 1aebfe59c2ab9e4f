import { hasConfiguredApiUrl } from '../../core/config/config.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { done, type Notice, notice, post, textOf } from './notice.ts';

const t = i18n.t;

/** Confirms an e-mail address with the mailed code. */
export async function confirmEmail(email: string, code: string): Promise<Notice> {
  if (!hasConfiguredApiUrl()) return notice(t('login.connection.title'), t('app.account.noServer'));
  try {
    const { ok, status, data } = await post('/confirm.php', { email, code });
    if (!data) return notice(t('register.dataError.title'), t('register.dataError.body'));
    const message = textOf(data.msg ?? data.message);
    if (!ok) return notice(t('app.account.serverError'), message ?? t('register.serverError.body', { status }));
    if (data.success === true) return done(t('register.success.title'), t('app.server.confirmed'));
    return notice(t('login.errors.title'), message ?? t('app.server.wrongCode'));
  } catch (error) {
    console.warn('Onay hatasi:', error);
    return notice(t('login.connection.title'), t('register.connection.body'));
  }
}
