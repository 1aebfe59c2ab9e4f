/*
 * Turns loosely named server rows into employees and invitations with fixed fields, and works out
 * filters, averages and rankings from them. Normalizing comes first: the later calculations rely
 * on numbers that are never missing and texts that are at worst empty. Everything here works on
 * its arguments alone and leaves the given arrays unchanged.
 */
import { mean, sum } from '../../shared/numbers.ts';
import { numberOf, type RawRow, textOf } from '../rows.ts';

/** As the server sends it. */
export interface CorporateCompany {
  /**
   * loadCompany takes a record with an empty name for no company at all.
   */
  sirket_adi: string;
  vergi_no: string;
  yetkili_ad_soyad: string;
  yetkili_email: string;
  yetkili_telefon: string;
  calisan_sayisi: number;
  adres: string;
  created_at: string;
}

/** An unknown text is empty. */
export type CorporateEmployee = ReturnType<typeof normalizeCalisan>;

/**
 * Used as a map callback over the whole answer, so position is the row's index before
 * loadEmployees filters by company.
 */
export function normalizeCalisan(row: RawRow, position: number) {
  const monthly = numberOf(row, 'aylikScore', 'monthlyScore', 'monthScore', 'velmoraScore', 'score', 'puan') ?? 0;
  // The fallbacks build on each other: a row with only a score of 50 gets 50 monthly, 10 × 50 =
  // 500 yearly and 500 + 50 = 550 in total. Because of ??, a yearly 0 that was really sent stays
  // 0.
  const yearly = numberOf(row, 'yillikScore', 'yearlyScore', 'yearScore') ?? 10 * monthly;
  // A row without an id is named by its place, the first being corp-1, so list keys and selection
  // still have something to hold on to. Such an id moves to another person if the server changes
  // the order.
  return {
    id: textOf(row, 'id', 'userId') || `corp-${position + 1}`,
    sirketId: textOf(row, 'sirketId', 'kurumsalId', 'companyId', 'corporateId'),
    ad: textOf(row, 'ad', 'name'),
    email: textOf(row, 'email'),
    ulke: textOf(row, 'ulke', 'country'),
    departman: textOf(row, 'departman', 'department'),
    departmanKey: textOf(row, 'departmanKey'),
    velmoraScore: monthly,
    gunlukScore: numberOf(row, 'gunlukScore', 'dailyScore', 'todayScore') ?? 0,
    aylikScore: monthly,
    yillikScore: yearly,
    toplamScore: numberOf(row, 'toplamScore', 'totalScore', 'lifetimeScore') ?? yearly + monthly,
    adim: numberOf(row, 'adim', 'steps') ?? 0,
    /** Glasses. */
    su: numberOf(row, 'su', 'water') ?? 0,
    uykuSaat: numberOf(row, 'uykuSaat', 'sleepHours') ?? 0,
  };
}

export type CorporateInvite = ReturnType<typeof normalizeInvite>;

/**
 * An invitation without a status counts as hazir and therefore appears under that filter.
 */
export const normalizeInvite = (row: RawRow, position: number) => ({
  id: textOf(row, 'id') || `invite-${position + 1}`,
  kod: textOf(row, 'kod', 'inviteCode'),
  adSoyad: textOf(row, 'adSoyad', 'kullaniciAdi'),
  email: textOf(row, 'email', 'kullaniciEmail'),
  departman: textOf(row, 'departman') || 'Genel',
  departmanKey: textOf(row, 'departmanKey'),
  sirketAdi: textOf(row, 'sirketAdi'),
  durum: textOf(row, 'durum') || 'hazir',
  created_at: textOf(row, 'created_at'),
  redeemed_at: textOf(row, 'redeemed_at'),
});

/**
 * tumu is not a status but stands for no filtering. The values also end the translation keys of
 * the chips, so a new one needs a text.
 */
export const INVITE_FILTERS = ['tumu', 'hazir', 'kullanildi'] as const;
export type InviteFilter = (typeof INVITE_FILTERS)[number];

export const filterInvites = (invites: CorporateInvite[], filter: InviteFilter) =>
  invites.filter(({ durum }) => filter === 'tumu' || durum === filter);

/**
 * Averages the monthly score, which velmoraScore repeats, and rounds it: 840, 715 and 605 give
 * 720. Without a mean the result is 0.
 */
export const averageScore = (employees: CorporateEmployee[]) =>
  Math.round(mean(employees.map(({ velmoraScore }) => velmoraScore)) ?? 0);

/** Highest total first; equal totals keep their order. */
export const byTotal = <Row extends { toplamScore: number }>(rows: readonly Row[]) =>
  rows.toSorted((a, b) => b.toplamScore - a.toplamScore);

const TOP_EMPLOYEES = 25;

export type GlobalComparison = ReturnType<typeof compareGlobally>;

/** A company's employees among those of all companies. */
export function compareGlobally(own: CorporateEmployee[], others: CorporateEmployee[]) {
  // The own list wins when an id occurs in both. This matters in the demo, where the own people
  // are also among the others: 3 own and 5 remaining make 8, not 11.
  const everybody = [...own, ...others.filter(({ id }) => !own.some((employee) => employee.id === id))];
  const standings = byTotal(
    [...new Set(everybody.map(({ sirketId }) => sirketId))].map((sirketId) => {
      // Never empty, because each sirketId was taken from everybody. The first employee's country
      // stands for the whole company.
      const staff = everybody.filter((employee) => employee.sirketId === sirketId);
      return {
        sirketId,
        ulke: staff[0]?.ulke ?? '',
        calisanSayisi: staff.length,
        toplamScore: sum(staff.map(({ toplamScore }) => toplamScore)),
        toplamAdim: sum(staff.map(({ adim }) => adim)),
      };
    }),
  );
  // byTotal copies the array but not the employees, so best is the same object in ranking and
  // indexOf can find it.
  const ranking = byTotal(everybody);
  const [best] = byTotal(own);
  // With no own employees best is undefined, and bestRank stays undefined instead of becoming a
  // number.
  return {
    everybody,
    standings,
    stepsLeader: standings.toSorted((a, b) => b.toplamAdim - a.toplamAdim)[0],
    top: ranking.slice(0, TOP_EMPLOYEES),
    best,
    bestRank: best && ranking.indexOf(best) + 1,
  };
}
