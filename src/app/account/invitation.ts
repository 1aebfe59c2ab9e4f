import { i18n } from '../../core/i18n/i18n.ts';
import type { Refusal } from '../../ui/hooks/useForm.ts';
import { done, type Notice, notice, post, textOf } from './notice.ts';

const t = i18n.t;

export const EMPTY_INVITATION = { kod: '', adSoyad: '', sifre: '' };
export type InvitationForm = typeof EMPTY_INVITATION;

export function checkInvitation(form: InvitationForm): Refusal<keyof InvitationForm> | null {
  const fields = (Object.keys(form) as (keyof InvitationForm)[]).filter((name) => form[name].trim() === '');
  return fields.length > 0
    ? { title: t('profileScreen.missingInfoTitle'), body: t('register.errors.missingFields'), fields }
    : null;
}

/** Makes an account from the code that an employer has given. */
export async function redeemInvitation(form: InvitationForm): Promise<Notice> {
  try {
    const { ok, status, data } = await post('/davet/kullan', form, { timeoutMs: 8_000 });
    if (!ok) return notice(t('app.account.serverError'), t('register.serverError.body', { status }));
    if (data?.success === true) return done(t('app.invite.doneTitle'), t('app.invite.doneBody'));
    return notice(t('common.error'), textOf(data?.hata) ?? t('app.server.badInvite'));
  } catch (error) {
    const isLate = (error as Error).name === 'TimeoutError';
    const reason = isLate ? 'Sunucu geç yanıt verdi (zaman aşımı).' : (error as Error).message;
    console.warn('⚠️ Davet Kullan Hatası:', reason || 'Ağ bağlantı hatası.');
    return notice(t('login.connection.title'), t('login.connection.body'));
  }
}
