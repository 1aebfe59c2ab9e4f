import { i18n } from '../../core/i18n/i18n.ts';
import { refreshProfile } from '../../core/records/account/profile.ts';
import { getUserInfo } from '../../core/session/session.ts';
import { inTime } from '../../core/sync/remote.ts';
import { parseWhole } from '../../shared/numbers.ts';
import type { Refusal } from '../../ui/hooks/useForm.ts';
import { done, type Notice, notice, post, textOf } from './notice.ts';

const t = i18n.t;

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
    const body = t('app.company.missing');
    return { title: t('profileScreen.missingInfoTitle'), body, fields };
  }
  if (!EMAIL.test(form.yetkili_email)) {
    return { title: t('app.company.badEmailTitle'), body: t('errors.invalidEmail'), fields: ['yetkili_email'] };
  }
  if (form.yetkili_telefon.replace(/[^0-9]/g, '').length < 10) {
    const body = t('app.company.badPhone');
    return { title: t('app.company.badPhoneTitle'), body, fields: ['yetkili_telefon'] };
  }
  const employees = parseWhole(form.calisan_sayisi);
  if (!employees) {
    const body = t(employees === null ? 'app.form.wholeNumber' : 'app.company.badEmployees');
    return { title: t('app.company.badEmployeesTitle'), body, fields: ['calisan_sayisi'] };
  }
  return null;
}

type Registered = Notice & {
  id?: string;
  /** What the manager needs next. Nothing for somebody who is signed in with another address. */
  next?: 'panel' | 'account';
};

/** Registers the company; `id` is its number once it is done. */
export async function registerCompany(form: CompanyForm): Promise<Registered> {
  try {
    const body = { ...form, calisan_sayisi: parseWhole(form.calisan_sayisi) };
    const { ok, status, data } = await post('/kurumsal/kayit.php', body, { timeoutMs: 10_000, withoutSession: false });
    const message = textOf(data?.message);
    const title = t(status < 500 ? 'common.error' : 'app.account.serverError');
    if (!ok) return notice(title, message ?? t('register.serverError.body', { status }));
    if (data?.success !== true) return notice(title, message ?? t('app.company.failed'));
    const id = String(data.id || '0');
    await inTime(refreshProfile((await getUserInfo()).id)); // whoever is signed in may manage it from now on
    const user = await getUserInfo();
    const created = t('app.server.companyCreated');
    if (user.sirketId === id) return { ...done(t('login.success.title'), created), id, next: 'panel' };
    const how = t('app.company.next', { email: form.yetkili_email });
    return { ...done(t('login.success.title'), `${created} ${how}`), id, next: user.demo ? 'account' : undefined };
  } catch (error) {
    const isLate = (error as Error).name === 'TimeoutError';
    const reason = isLate ? 'Zaman asimi, sunucu gec yanit verdi.' : (error as Error).message;
    console.warn('Kurumsal kayit hatasi:', reason || 'Ag hatasi.');
    return notice(t('login.connection.title'), t('register.connection.body'));
  }
}
