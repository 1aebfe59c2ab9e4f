import type { Refusal } from '../../ui/hooks/useForm.ts';
import { done, type Notice, notice, post, textOf } from './notice.ts';

export const EMPTY_INVITATION = { kod: '', adSoyad: '', sifre: '' };
export type InvitationForm = typeof EMPTY_INVITATION;

export function checkInvitation(form: InvitationForm): Refusal<keyof InvitationForm> | null {
  const fields = (Object.keys(form) as (keyof InvitationForm)[]).filter((name) => form[name].trim() === '');
  return fields.length > 0 ? { title: 'Eksik Bilgi', body: 'Lütfen tüm alanları doldurun.', fields } : null;
}

/** Makes an account from the code that an employer has given. */
export async function redeemInvitation(form: InvitationForm): Promise<Notice> {
  try {
    const { ok, status, data } = await post('/davet/kullan', form, { timeoutMs: 8_000 });
    if (!ok) return notice('Sunucu Hatası', `Sunucudan geçerli yanıt alınamadı (${status}).`);
    if (data?.success === true) return done('🎉 Başarılı', 'Hesabınız oluşturuldu.');
    return notice('Hata', textOf(data?.hata) ?? 'Davet kodu geçersiz veya süresi dolmuş.');
  } catch (error) {
    const isLate = (error as Error).name === 'TimeoutError';
    const reason = isLate ? 'Sunucu geç yanıt verdi (zaman aşımı).' : (error as Error).message;
    console.warn('⚠️ Davet Kullan Hatası:', reason || 'Ağ bağlantı hatası.');
    return notice('Bağlantı Hatası', 'Sunucuya ulaşılamadı, tekrar deneyin.');
  }
}
