import type { Refusal } from '../../ui/hooks/useForm.ts';
import { type Notice, notice, post, textOf } from './notice.ts';

export const EMPTY_COMPANY = {
  sirket_adi: '',
  vergi_no: '',
  yetkili_ad_soyad: '',
  yetkili_email: '',
  yetkili_telefon: '',
  adres: '',
  calisan_sayisi: '',
};
export type CompanyForm = typeof EMPTY_COMPANY;

const EMAIL = /^[^\s@]+@[^\s@]+\.[^\s@]+$/;

export function checkCompany(form: CompanyForm): Refusal<keyof CompanyForm> | null {
  const names = Object.keys(form) as (keyof CompanyForm)[];
  const fields = names.filter((name) => name !== 'vergi_no' && form[name].trim() === '');
  if (fields.length > 0) {
    const body = 'Sirket adi, yetkili adi, e-posta, telefon, adres ve calisan sayisi zorunludur.';
    return { title: 'Eksik Bilgi', body, fields };
  }
  if (!EMAIL.test(form.yetkili_email)) {
    return { title: 'Gecersiz E-posta', body: 'Lutfen gecerli bir e-posta girin.', fields: ['yetkili_email'] };
  }
  if (form.yetkili_telefon.replace(/[^0-9]/g, '').length < 10) {
    const body = 'Lutfen en az 10 haneli bir telefon numarasi girin.';
    return { title: 'Gecersiz Telefon', body, fields: ['yetkili_telefon'] };
  }
  const count = Number(form.calisan_sayisi);
  if (!Number.isFinite(count) || count < 1) {
    const body = 'Calisan sayisi 1 veya daha buyuk bir sayi olmalidir.';
    return { title: 'Gecersiz Calisan Sayisi', body, fields: ['calisan_sayisi'] };
  }
  return null;
}

/** Registers the company; `id` is its number once it is done. */
export async function registerCompany(form: CompanyForm): Promise<Notice & { id?: string }> {
  try {
    const body = { ...form, calisan_sayisi: Number(form.calisan_sayisi) };
    const { ok, status, data } = await post('/kurumsal/kayit.php', body, { timeoutMs: 10_000 });
    const message = textOf(data?.message);
    if (!ok) return notice('Sunucu Hatasi', message ?? `Sunucu hatasi olustu (${status}).`);
    if (data?.success !== true) return notice('Hata', message ?? 'Kurumsal hesap olusturulamadi.');
    return { title: 'Basarili', body: 'Kurumsal hesap olusturuldu.', done: true, id: String(data.id || '0') };
  } catch (error) {
    const isLate = (error as Error).name === 'TimeoutError';
    const reason = isLate ? 'Zaman asimi, sunucu gec yanit verdi.' : (error as Error).message;
    console.warn('Kurumsal kayit hatasi:', reason || 'Ag hatasi.');
    return notice('Baglanti Sorunu', 'Sunucuya ulasilamadi. Lutfen internet baglantinizi kontrol edin.');
  }
}
