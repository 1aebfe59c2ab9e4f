import { phone } from '../../phone/index.ts';
import { isAccountEmail, isAccountId } from '../../shared/demoUser.ts';
import { damagedKey, readOptionalJSON, updateJSON } from '../store/json.ts';
import { isOwn, migrateChallengesToCurrentUser, migrateRowsToCurrentUser, takesPartIn } from '../store/owners.ts';

/** Remembers for which account the phone was last cleared of everybody else's data. */
export const CLEANUP_MARKER = 'VE_REAL_SESSION_CLEANUP_V3';

/** What only the demo user writes. */
export const DEMO_SESSION_KEYS = [
  'VE_DEMO_CALORIE_GOAL',
  'VE_DEMO_PROFILE_CALORIE_GOAL',
  'VE_CALORIE_GOAL:0',
  'VE_DEMO_PROFILE_EMERGENCY_SETTINGS',
  'VE_EMERGENCY_SETTINGS:0',
  '@ve_emergency_settings_v2',
  '@ve_emergency_contacts_cache_v1',
];

/** Records of one user that do not say whose they are. */
const UNSIGNED_KEYS = [
  'challenge_cache_v1',
  'OFFLINE_QUEUE',
  'emergencyQueue',
  'RUH_HALI_GECMISI',
  'VE_SAGLIKLI_GIDA_ALISVERISI_GUNLUK_SKOR_V1',
  'saglikli_gida_quiz_oturumlar_v1',
  've-breath-sessions',
  'water_race_players',
  'water_race_players:date',
  '@ve_friend_game_state_v2',
  '@ve_friend_game_goal_v1',
];

const PER_USER_PREFIXES = [
  'VE_EMERGENCY_SETTINGS:',
  'VE_CALORIE_GOAL:',
  'VE_CALORIE_GOAL_SURVEY:',
  'VE_BODY_METRICS:',
  'VE_DASHBOARD_CACHE:',
  'VE_WALK_HISTORY_MIGRATION:',
  'score_',
  've-breath-reminder-settings:',
];

const LEGACY_ACCOUNT_MARKERS: string[] = [];

type Row = Record<string, unknown>;

const idText = (value: unknown) => String(value ?? '').trim();

const LEGACY_FIELDS = ['name', 'userName', 'friendName', 'title', 'email', 'friendEmail', 'userEmail'];

/** A row that an old test account left on the phone. */
export const isLegacyTestAccountEntry = (row: Row, markers = LEGACY_ACCOUNT_MARKERS) =>
  LEGACY_FIELDS.map((field) =>
    idText(row[field])
      .toLowerCase()
      .replace(/[_\s]+/g, '-'),
  ).some((probe) => probe !== '' && markers.some((marker) => probe.includes(marker)));

const ownOrAdopted = (rows: Row[], id: string) => migrateRowsToCurrentUser(rows, id).rows.filter(isOwn(id));

const challengesOf = (rows: Row[], id: string) =>
  migrateChallengesToCurrentUser(
    rows.filter((row) => !isLegacyTestAccountEntry(row)),
    id,
  ).rows.filter(takesPartIn(id));

const friendRows = (rows: Row[], id: string) => rows.filter((row) => isOwn(id)(row) && !isLegacyTestAccountEntry(row));

function operationsOf(rows: Row[], id: string): Row[] {
  return rows.filter((operation) => {
    const payload = (operation.payload ?? {}) as Row;
    const users = [operation.userId, payload.userId, payload.user_id, payload.creatorUserId, payload.creator_user_id]
      .map(idText)
      .filter(Boolean);
    return users.length === 0 || users.includes(id);
  });
}

/** What stays of each list that all users of the phone share. */
const SHARED_LISTS: Record<string, (rows: Row[], id: string) => Row[]> = {
  VE_FOODS: (rows, id) => rows.filter((row) => isOwn(id)(row) || idText(row.userId) === ''),
  VE_CONSUMPTION_LOG: ownOrAdopted,
  VE_CUSTOM_BEVERAGES: ownOrAdopted,
  VE_WALK_HISTORY: ownOrAdopted,
  VE_STORIES: ownOrAdopted,
  VE_EXIT_RATINGS: ownOrAdopted,
  VE_DAILY_TASK_COMPLETIONS: ownOrAdopted,
  VE_JUMP_SESSIONS: ownOrAdopted,
  VE_FOOD_BASKET_SESSIONS: ownOrAdopted,
  VE_FOOD_BASKET_DAILY_SUMMARIES: ownOrAdopted,
  VE_DAILY_ARCHIVES: ownOrAdopted,
  VE_HEALTH_METRICS: ownOrAdopted,
  VE_SLEEP_SESSIONS: ownOrAdopted,
  VE_FRIEND_PROFILES: friendRows,
  VE_FRIEND_LINKS: friendRows,
  VE_FRIEND_CHALLENGES: challengesOf,
  VE_SYNC_QUEUE: operationsOf,
  VE_CONSUMPTION_DELETED_IDS: () => [],
};

const NIGHT_DRAFT = 'VE_SLEEP_SESSION_DRAFT';

const belongsToAnother = (key: string, id: string) => {
  const prefix = PER_USER_PREFIXES.find((one) => key.startsWith(one));
  const owner = prefix ? key.slice(prefix.length).trim() : '';
  return owner !== '' && owner !== id;
};

async function filterSharedList(key: string, id: string) {
  const keep = SHARED_LISTS[key];
  if (!keep) return;
  await updateJSON<unknown>(key, null, (rows) => {
    if (Array.isArray(rows)) return keep(rows as Row[], id);
    return key === 'VE_FOODS' ? rows : [];
  });
}

/**
 * Clears the phone of other people's data once a real account is signed in: once for each account that follows
 * another one. Runs in the session's turn; a step that fails is skipped and the rest goes on. `before` is what
 * stands under `CLEANUP_MARKER`.
 */
export async function clearForeignData(userId: string, userEmail: string, before: string | null): Promise<void> {
  const id = idText(userId);
  const email = idText(userEmail).toLowerCase();
  if (!isAccountId(id) || !isAccountEmail(email)) return;
  const marker = JSON.stringify({ userId: id, email });
  if (before === marker) return;

  const keys = await phone.store.keys().catch((): string[] => []);
  for (const key of keys) await filterSharedList(key, id).catch(() => {});

  const damaged = [...keys, ...Object.keys(SHARED_LISTS).map(damagedKey)].filter((key) =>
    key.startsWith(damagedKey('')),
  );
  const gone = [...damaged, ...keys.filter((key) => belongsToAnother(key, id))];
  const draft = await readOptionalJSON<Row>(NIGHT_DRAFT);
  if (draft && !isOwn(id)(draft)) gone.push(NIGHT_DRAFT);
  // On a phone that no account has used before, the records without a name are this person's own from trying the app.
  if (before !== null) gone.push(...UNSIGNED_KEYS);
  await phone.store.removeMany([...DEMO_SESSION_KEYS, ...gone]).catch(() => {});
  await phone.store
    .setMany([
      ['userId', id],
      ['userEmail', email],
      [CLEANUP_MARKER, marker],
    ])
    .catch(() => {});
}
