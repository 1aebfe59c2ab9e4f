/*
 * Supplies the invented companies and people behind the demo view. A compact table of values is
 * turned into rows once, when the module loads, and sent through the same normalizing as server
 * data, so the cards handle both alike. Lookups by company id then pick names, staff and
 * department texts from these constants.
 */
import { type CorporateCompany, normalizeCalisan } from './corporateRules.ts';

// Invented companies and people. Only the demo user ever sees them.

export const DEMO_COMPANY_ID = 'demo-kurumsal';

/**
 * Also decides which ids count as demo companies: resolveCompany and the department lookup both
 * test for a key here.
 */
export const DEMO_COMPANY_NAMES = new Map([
  [DEMO_COMPANY_ID, 'Velmora Kurumsal Demo'],
  ['kuzey', 'Kuzey Demo'],
  ['lale', 'Lale Demo'],
  ['mavi', 'Mavi Demo'],
  ['zeytin', 'Zeytin Demo'],
]);

const DEPARTMENT_KEYS = new Map([
  ['IK', 'app.corporate.departments.people'],
  ['Satis', 'app.corporate.departments.sales'],
  ['Finans', 'app.corporate.departments.finance'],
  ['Operasyon', 'app.corporate.departments.operations'],
]);
/**
 * The company is checked first, so a real company's department that happens to be called Finans
 * stays as it was typed.
 */
export const getDemoDepartmentKey = (companyId = '', department: string) =>
  DEMO_COMPANY_NAMES.has(companyId) ? DEPARTMENT_KEYS.get(department) : undefined;

/**
 * The order must match the columns of the table below, because values are paired with names by
 * index alone. Swapping two scores here would raise no type error.
 */
const FIELDS = [
  ...['id', 'sirketId', 'ad', 'ulke', 'departman'],
  ...['gunlukScore', 'aylikScore', 'yillikScore', 'toplamScore', 'adim', 'su', 'uykuSaat'],
];

export const DEMO_EMPLOYEES = [
  ['corp-demo-1', DEMO_COMPANY_ID, 'Deniz Aksoy', 'Turkiye', 'IK', 84, 840, 8320, 12_480, 9800, 10, 7.4],
  ['corp-demo-2', DEMO_COMPANY_ID, 'Ece Yalın', 'Turkiye', 'Satis', 72, 715, 7040, 10_650, 7600, 9, 7.1],
  ['corp-demo-3', DEMO_COMPANY_ID, 'Jonas Brandt', 'Almanya', 'Finans', 61, 605, 5980, 8820, 5400, 8, 6.7],
  ['corp-kuzey-1', 'kuzey', 'Selin Erden', 'Turkiye', 'Operasyon', 93, 930, 9210, 13_950, 12_150, 12, 7.8],
  ['corp-kuzey-2', 'kuzey', 'Mert Sezer', 'Turkiye', 'Satis', 80, 795, 7830, 11_720, 11_300, 10, 7.2],
  ['corp-lale-1', 'lale', 'Sanne Visser', 'Hollanda', 'Finans', 88, 880, 8700, 13_100, 10_900, 11, 7.6],
  ['corp-mavi-1', 'mavi', 'Lena Vogel', 'Almanya', 'IK', 76, 760, 7480, 11_240, 8700, 9, 7],
  ['corp-zeytin-1', 'zeytin', 'Oliver Hale', 'Ingiltere', 'Operasyon', 68, 675, 6610, 9930, 6900, 8, 6.9],
].map((values, position) => {
  // The first row pairs id with corp-demo-1, gunlukScore with 84 and uykuSaat with 7.4.
  const row = Object.fromEntries(FIELDS.map((field, index) => [field, values[index]]));
  // The table has no email column, so the address is made from the position, starting at calisan1.
  return normalizeCalisan({ ...row, email: `calisan${position + 1}@demo.example` }, position);
});

export const getScopedDemoCalisanlar = (companyId: string) =>
  DEMO_EMPLOYEES.filter(({ sirketId }) => sirketId === companyId);

/**
 * Only the name depends on the company; the other details are the same for each demo company.
 */
export const demoCompany = (companyId: string): CorporateCompany => ({
  sirket_adi: DEMO_COMPANY_NAMES.get(companyId) ?? companyId,
  vergi_no: '1234567890',
  yetkili_ad_soyad: 'Aylin Örnek',
  yetkili_email: 'yetkili@demo.example',
  yetkili_telefon: '+90 212 000 00 00',
  calisan_sayisi: 24,
  adres: 'İstanbul / Türkiye',
  created_at: '2026-03-01',
});
