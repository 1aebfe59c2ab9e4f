/*
 * Holds the panel's rules for turning data from one shape into another, without calling the server
 * or keeping state. Rows from the server become members and foods with defaults in place of gaps,
 * form texts become the bodies of requests, and the counts of a broadcast become a verdict.
 * panelService.ts does the calls and passes rows and forms through these functions.
 */
import { mean, parseAmount, parseDecimal, parseWhole } from '../../shared/numbers.ts';
import { countCountries, numberOf, type RawRow, textOf } from '../rows.ts';

/** A member as the panel holds it. An unknown text is empty. */
export interface AdminUser {
  id: string;
  name: string;
  email: string;
  country: string;
  status: string;
  corporate: boolean;
  createdAt: string;
  phone: string;
  score: number;
  /**
   * Stays null when no number is read, whereas `score` becomes 0, so an unknown age is not taken
   * for zero.
   */
  age: number | null;
  suspendedUntil: string | null;
  /** The company that the member manages, with the number of its employees. */
  managedCompany?: { name: string; employees: number };
}

/**
 * A field can come under several names, and each spelling is handed to the reader. `corporate`
 * must be exactly `true`, so a 1 gives false here.
 */
export const normalizeUser = (raw: RawRow): AdminUser => ({
  id: textOf(raw, 'id'),
  name: textOf(raw, 'name', 'ad'),
  email: textOf(raw, 'email'),
  country: textOf(raw, 'country', 'ulke'),
  status: textOf(raw, 'status', 'durum'),
  corporate: raw.corporate === true,
  createdAt: textOf(raw, 'createdAt', 'created_at'),
  phone: textOf(raw, 'phone', 'telefon'),
  score: numberOf(raw, 'score', 'puan') ?? 0,
  age: numberOf(raw, 'age', 'yas'),
  suspendedUntil: textOf(raw, 'suspendedUntil', 'suspended_until') || null,
  managedCompany: raw.managedCompany as AdminUser['managedCompany'],
});

/**
 * `corporate` is judged again more loosely, so that a 1 counts as true. It has to follow the
 * spread, or the strict value from `normalizeUser` would win.
 */
export const normalizeUserDetail = (raw: RawRow) => ({
  ...normalizeUser(raw),
  corporate: Boolean(raw.corporate),
  username: textOf(raw, 'username'),
  department: textOf(raw, 'department'),
  company: textOf(raw, 'companyName', 'companyId'),
});

/**
 * Active and inactive can add up to less than the total, since a suspended or banned member is in
 * neither.
 */
export function memberMetrics(members: AdminUser[], now: Date) {
  const count = (isCounted: (member: AdminUser) => boolean) => members.filter(isCounted).length;
  // The year is compared as well, so March of last year does not count as this March. A date that
  // cannot be read gives NaN, which equals nothing, and the member is left out.
  const isSameMonth = (date: Date) => date.getMonth() === now.getMonth() && date.getFullYear() === now.getFullYear();
  const byCountry = countCountries(members.map(({ country }) => country));
  // An entry with an empty `ulke` stays in `byCountry` but does not count as a country.
  return {
    total: members.length,
    active: count(({ status }) => status === 'active'),
    inactive: count(({ status }) => status === 'inactive'),
    corporate: count(({ corporate }) => corporate),
    newThisMonth: count(({ createdAt }) => isSameMonth(new Date(createdAt))),
    countries: byCountry.filter(({ ulke }) => ulke).length,
    byCountry,
  };
}

/** What the model has estimated of one dish, over all members' photos. */
export type AdminFood = ReturnType<typeof normalizeAdminFood>;

export function normalizeAdminFood(row: RawRow) {
  // The second name is tried only when the first is null or undefined, so an empty array under the
  // first is kept. Anything but an array ends as an empty list below.
  const ingredients = row.latestIngredients ?? row.latest_ingredients;
  return {
    id: textOf(row, 'id'),
    foodSlug: textOf(row, 'foodSlug', 'food_slug'),
    name: textOf(row, 'name'),
    sampleCount: numberOf(row, 'sampleCount', 'sample_count') ?? 0,
    averageCalories: numberOf(row, 'averageCalories', 'average_calories') ?? 0,
    averagePortionGrams: numberOf(row, 'averagePortionGrams', 'average_portion_grams') ?? 0,
    /** 0 to 1. */
    averageConfidence: numberOf(row, 'averageConfidence', 'average_confidence') ?? 0,
    latestNotes: textOf(row, 'latestNotes', 'latest_notes'),
    latestIngredients: Array.isArray(ingredients) ? ingredients.map(String) : [],
    latestModel: textOf(row, 'latestModel', 'latest_model'),
    createdAt: textOf(row, 'createdAt', 'created_at'),
    updatedAt: textOf(row, 'updatedAt', 'updated_at'),
    lastUsedAt: textOf(row, 'lastUsedAt', 'last_used_at'),
  };
}

export type FoodForm = Record<
  'name' | 'sampleCount' | 'avgCalories' | 'avgPortion' | 'confidence' | 'notes' | 'ingredients' | 'model',
  string
>;

/** Whether a figure cannot be read. An empty one has its default. */
export const hasUnreadable = ({ sampleCount, avgCalories, avgPortion, confidence }: FoodForm) =>
  parseWhole(sampleCount || '0') === null ||
  [avgCalories, avgPortion, confidence].some((text) => text && parseAmount(text) === null);

/**
 * Unreadable figures fall back to defaults just as empty ones do, so `hasUnreadable` has to be
 * asked first if they are to be refused. `sampleCount` uses `||`, which turns a 0 into 1, while
 * the averages keep their 0. Ingredients typed as 'egg, , rice ' become 'egg' and 'rice'.
 */
export const toFoodEdit = (form: FoodForm) => ({
  name: form.name.trim(),
  sampleCount: parseWhole(form.sampleCount) || 1,
  averageCalories: parseAmount(form.avgCalories) ?? 0,
  averagePortionGrams: parseAmount(form.avgPortion) ?? 0,
  averageConfidence: parseDecimal(form.confidence) ?? 0,
  latestNotes: form.notes.trim(),
  latestIngredients: form.ingredients
    .split(',')
    .map((piece) => piece.trim())
    .filter(Boolean),
  latestModel: form.model.trim(),
});

export interface Rating {
  id: string;
  userId: string;
  rating: number;
  createdAt: string;
}

/**
 * A mean of 0 or NaN becomes null, so callers have one value to test for no average.
 */
export const averageRating = (ratings: Rating[]) => mean(ratings.map(({ rating }) => rating)) || null;

/**
 * Also the list of names that `loadEmailSettings` reads from the reply. A field added here is read
 * at once, but is sent only when `toMailSettings` names it too.
 */
export const MAIL_DEFAULTS = {
  smtpHost: '',
  smtpPort: '587',
  smtpUsername: '',
  smtpPassword: '',
  smtpEncryption: 'tls',
  fromEmail: '',
  fromName: 'Velmora',
};
export type MailForm = typeof MAIL_DEFAULTS;

/** The password goes as typed: blanks can be part of it, and an empty one keeps the stored one. */
export const toMailSettings = (form: MailForm) => ({
  smtpHost: form.smtpHost.trim(),
  smtpPort: parseWhole(form.smtpPort) || Number(MAIL_DEFAULTS.smtpPort),
  smtpUsername: form.smtpUsername.trim(),
  smtpPassword: form.smtpPassword,
  smtpEncryption: form.smtpEncryption.trim() || MAIL_DEFAULTS.smtpEncryption,
  fromEmail: form.fromEmail.trim(),
  fromName: form.fromName.trim() || MAIL_DEFAULTS.fromName,
});

export type BroadcastCounts = Record<'users' | 'devices' | 'sent' | 'failed', number> & {
  /** The server is still sending. */
  isUnderWay?: boolean;
};

/** `key` names a text under `adminDashboard.push`. */
export function judgeBroadcast({ devices, sent, failed }: BroadcastCounts) {
  // No devices must be tested first: with nothing to send to, `failed` can be 0 as well and would
  // pass for success. Of 10 devices, 0 failed gives 'sent', 4 failed and 6 sent gives 'partial',
  // and 10 failed with 0 sent gives 'deliveryFailed'.
  if (devices === 0) return { key: 'noActivePhones', tone: 'warning' } as const;
  if (failed === 0) return { key: 'sent', tone: 'success' } as const;
  return sent === 0
    ? ({ key: 'deliveryFailed', tone: 'danger' } as const)
    : ({ key: 'partial', tone: 'warning' } as const);
}
