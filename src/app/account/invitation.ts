import { i18n } from '../../core/i18n/i18n.ts';
import { identityOf, refreshProfile } from '../../core/records/account/profile.ts';
import { changeUserInfo, getUserInfo, getUserToken } from '../../core/session/session.ts';
import { inTime } from '../../core/sync/remote.ts';
import type { Refusal } from '../../ui/hooks/useForm.ts';
import { done, type Notice, notice, post, textOf } from './notice.ts';

const t = i18n.t;

export const EMPTY_INVITATION = { kod: '', adSoyad: '', sifre: '' };
export type InvitationForm = typeof EMPTY_INVITATION;

/** The address of the account that joins; empty when nobody is signed in, and an account is made. */
export const readJoining = async () => ((await getUserToken()) ? (await getUserInfo()).email : '');

export function checkInvitation(form: InvitationForm, isMember: boolean): Refusal<keyof InvitationForm> | null {
  // A friend's code: those of companies are longer.
  if (/^\d{6}$/.test(form.kod.replace(/[\s-]/g, ''))) {
    return { title: t('profileDetail.friends.codeLabel'), body: t('app.invite.isFriendCode'), fields: ['kod'] };
  }
  const needed = isMember ? (['kod'] as const) : (['kod', 'adSoyad', 'sifre'] as const);
  const fields = needed.filter((name) => form[name].trim() === '');
  return fields.length > 0
    ? { title: t('profileScreen.missingInfoTitle'), body: t('register.errors.missingFields'), fields }
    : null;
}

/**
 * Joins the company whose employer has given the code, with a new account or that of the signed-in member. Null when
 * the member's session has ended, which the app tells by itself.
 */
export async function redeemInvitation(
  form: InvitationForm,
  isMember: boolean,
): Promise<(Notice & { email?: string }) | null> {
  try {
    const options = { timeoutMs: 8_000, withoutSession: !isMember };
    const { ok, status, data } = await post('/davet/kullan', form, options);
    if (isMember && status === 401) return null;
    if (!ok) return notice(t('app.account.serverError'), t('register.serverError.body', { status }));
    if (data?.success !== true) return notice(t('common.error'), textOf(data?.hata) ?? t('app.server.badInvite'));
    if (isMember) await inTime(refreshProfile((await getUserInfo()).id)); // or the company's panel would stay locked
    const joined = isMember || data.hadAccount === true ? 'joined' : 'doneBody';
    return { ...done(t('app.invite.doneTitle'), t(`app.invite.${joined}`)), email: textOf(data.email) };
  } catch (error) {
    const isLate = (error as Error).name === 'TimeoutError';
    const reason = isLate ? 'Sunucu geç yanıt verdi (zaman aşımı).' : (error as Error).message;
    console.warn('⚠️ Davet Kullan Hatası:', reason || 'Ağ bağlantı hatası.');
    return notice(t('login.connection.title'), t('login.connection.body'));
  }
}

/** Leaves the employer. Null when the session has ended, which the app tells by itself. */
export async function leaveCompany(): Promise<Notice | null> {
  try {
    const { id } = await getUserInfo();
    const { status, data } = await post<Record<string, unknown>>('/kurumsal/ayril', {}, { withoutSession: false });
    if (status === 401) return null;
    if (data?.success !== true) return notice(t('common.error'), textOf(data?.message) ?? t('login.connection.body'));
    await changeUserInfo(id, identityOf(data));
    return done(t('app.invite.leave'), t('app.invite.left'));
  } catch (error) {
    console.warn('[Account] company not left:', error);
    return notice(t('login.connection.title'), t('login.connection.body'));
  }
}
