import { hasConfiguredApiUrl } from '../../core/config/config.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { done, type Notice, notice, post, textOf } from './notice.ts';

const t = i18n.t;

/** Proves an e-mail address with the code that was mailed to it. */
export async function confirmEmail(email: string, code: string): Promise<Notice> {
  if (!hasConfiguredApiUrl()) return notice(t('login.connection.title'), 'Backend adresi ayarli degil.');
  try {
    const { ok, status, data } = await post('/confirm.php', { email, code });
    if (!data) return notice('Veri Hatasi', 'Sunucudan gecersiz veri alindi.');
    const message = textOf(data.msg);
    if (!ok) return notice('Sunucu Hatasi', message ?? `HTTP ${status} hatasi olustu.`);
    if (data.success === true) return done(t('register.success.title'), 'E-posta adresiniz onaylandi!');
    return notice(t('login.errors.title'), message ?? 'Kod yanlis veya suresi dolmus!');
  } catch (error) {
    console.warn('Onay hatasi:', error);
    return notice(t('login.connection.title'), 'Sunucuya ulasilamadi. Internetinizi kontrol edin.');
  }
}
