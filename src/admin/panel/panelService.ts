/*
 * Makes the panel's calls to the server and brings the replies into the shapes of panelRules.ts.
 * Loading the dashboard turns failed calls into flags, and loading the ratings turns to those
 * stored on the phone. The other functions let a rejection reach their caller. Saved forms go the
 * opposite way, through `toFoodEdit` or `toMailSettings` into a request body.
 */
import { RestClient } from '../../core/clients/restClient.ts';
import { EXIT_RATINGS } from '../../core/records/social/stories.ts';
import { newestFirst, readRows } from '../../core/sync/rowList.ts';
import { clamp } from '../../shared/numbers.ts';
import { numberOf, type RawRow, rowsOf, textOf } from '../rows.ts';
import { askServer, isForbidden } from '../serverCalls.ts';
import {
  type BroadcastCounts,
  type FoodForm,
  MAIL_DEFAULTS,
  type MailForm,
  normalizeAdminFood,
  normalizeUser,
  normalizeUserDetail,
  type Rating,
  toFoodEdit,
  toMailSettings,
} from './panelRules.ts';

/**
 * The order counts, because `loadDashboard` unpacks the replies by position. `runSpeedProbe` calls
 * the same paths and uses the keys as labels.
 */
export const LIST_PATHS = { users: '/api/users', stats: '/api/admin/stats', 'ai-foods': '/api/admin/ai-foods' };

const AUTHOR = 'admin-dashboard';

/** Members and learnt foods. One failing call does not stop the others. */
export async function loadDashboard() {
  const replies = await Promise.allSettled(Object.values(LIST_PATHS).map(RestClient.get));
  const [users, stats, aiFoods] = replies.map((reply) => (reply.status === 'fulfilled' ? reply.value.data : null));
  const both = (stats ?? {}) as RawRow;
  // Takes the first list with rows in it, so an empty list in one reply does not hide a filled one
  // in another. If the stats bring no users and the users call brings 12, those 12 are the
  // members. Foods are looked up the other way round, with their own call first.
  const firstFilled = (...lists: unknown[]) => lists.map(rowsOf).find((rows) => rows.length > 0) ?? [];
  const members = firstFilled(both.users, users).map(normalizeUser);
  const foods = firstFilled(aiFoods, both.foods).map(normalizeAdminFood);
  // `mode` tells whether rows came, not whether the calls worked: three good replies without rows
  // give 'yerel' with `isComplete` true. One forbidden call is enough for `isRefused`, even when
  // the others brought rows.
  return {
    members,
    foods,
    mode: members.length + foods.length > 0 ? ('canli' as const) : ('yerel' as const),
    isComplete: replies.every(({ status }) => status === 'fulfilled'),
    isRefused: replies.some((reply) => reply.status === 'rejected' && isForbidden(reply.reason)),
  };
}

/**
 * A rating of 7 is held to 5, and a missing one becomes 0, which the filter on stored ratings then
 * drops.
 */
const toRating = (row: RawRow): Rating => ({
  id: textOf(row, 'id'),
  userId: textOf(row, 'userId') || '0',
  rating: clamp(numberOf(row, 'rating') ?? 0, 0, 5),
  createdAt: textOf(row, 'createdAt'),
});

/** All members' ratings, or those given on this phone when the server has none to give. */
export async function loadFeedbackData(): Promise<Rating[]> {
  // Only an error leads to the stored ratings. An empty list from the server is an answer and is
  // returned as such.
  try {
    return rowsOf((await askServer('/api/admin/feedback')).ratings).map(toRating);
  } catch {
    const stored = rowsOf(await readRows(EXIT_RATINGS)).map(toRating);
    // Only the stored ratings are sorted here; those of the server keep the order in which they
    // came.
    return newestFirst(
      stored.filter(({ id, rating }) => id && rating > 0),
      ({ createdAt }) => createdAt,
    );
  }
}

export type MemberAction = { action: 'delete' | 'ban' } | { action: 'suspend'; months: number };

/**
 * The action is spread into the body: a suspension sends `months` beside `action` and `userId`,
 * while a ban or a deletion has no `months`.
 */
export const moderateMember = (userId: string, action: MemberAction) =>
  askServer('/api/admin/users/action', { body: { userId, ...action } });

export const loadUserDetail = async (id: string) =>
  normalizeUserDetail((await askServer<{ user: RawRow }>(`/api/admin/users/${encodeURIComponent(id)}/detail`)).user);

/**
 * Encoding keeps an id with a slash in it as one segment of the path.
 */
const foodPath = (id: string) => `/api/admin/ai-foods/${encodeURIComponent(id)}`;
/**
 * Reading and saving share this path and differ only in whether a body is given. Both return the
 * food from the reply, not the form that was sent.
 */
const askForFood = async (id: string, body?: object) =>
  normalizeAdminFood((await askServer<{ food: RawRow }>(foodPath(id), { body })).food);

export const loadFood = (id: string) => askForFood(id);
export const saveFood = (id: string, form: FoodForm) => askForFood(id, toFoodEdit(form));
export const deleteFood = (id: string) => askServer(`${foodPath(id)}/delete`, { body: {} });

export async function sendBroadcast(title: string, body: string): Promise<BroadcastCounts> {
  const reply = await askServer('/api/admin/push/broadcast', {
    body: { title, body, createdBy: AUTHOR },
  });
  // A count missing from the reply becomes 0, so a reply without `targetTokenCount` is judged as
  // having no active phones.
  const count = (name: string) => numberOf(reply, name) ?? 0;
  return {
    users: count('targetUserCount'),
    devices: count('targetTokenCount'),
    sent: count('sentCount'),
    failed: count('failedCount'),
    isUnderWay: reply.isUnderWay === true,
  };
}

export interface PushDebugToken {
  id: string;
  isActive: boolean;
  platform: string;
  tokenSuffix: string;
  deviceName: string;
  appBuild: string;
  lastSeenAt: string;
}

export interface PushDebugResult {
  user: { name: string; email: string; status: string };
  tokenCount: number;
  activeTokenCount: number;
  tokens: PushDebugToken[];
}

export const checkPushStatus = (email: string) =>
  askServer<PushDebugResult>('/api/admin/push/debug-user', { body: { email } });

export async function loadEmailSettings() {
  const reply = await askServer('/admin/email-settings');
  // Goes by the names of the defaults, so other fields of the reply do not get into the form. A
  // blank port becomes '587'.
  const form = Object.entries(MAIL_DEFAULTS).map(([name, initial]) => [name, textOf(reply, name) || initial]);
  // The blank password must follow the spread to replace the one from the reply. `hasPassword` is
  // what tells the screen that one is stored.
  return {
    form: { ...Object.fromEntries(form), smtpPassword: '' } as MailForm,
    hasPassword: textOf(reply, 'smtpPassword').trim() !== '',
    isConfigured: reply.configured === true,
    updatedAt: textOf(reply, 'updatedAt'),
    failingSince: textOf(reply, 'failingSince'),
  };
}

/** The server answers when the mail server has let it in, or has not. */
const MAIL_TRIAL_TIMEOUT_MS = 45_000;

export const saveEmailSettings = (form: MailForm) =>
  askServer('/admin/email-settings', {
    body: { ...toMailSettings(form), updatedBy: AUTHOR },
    timeoutMs: MAIL_TRIAL_TIMEOUT_MS,
  });

/** Without a host, the server writes its mails to files again. */
export const turnMailServerOff = () => saveEmailSettings(MAIL_DEFAULTS);
