import { sql } from 'kysely';
import { z } from 'zod';
import type { DayKey } from '../../src/shared/days.ts';
import type { Db } from '../db/database.ts';
import type { RecordRow } from '../db/schema.ts';
import { areFriends, circleOf } from '../friends/friendships.ts';
import type { Ask } from '../http/calls.ts';
import { addDays, boundsOfDay, dayOf } from '../http/days.ts';
import { maybe, number, shortText, text, time } from '../http/shapes.ts';
import { family, recordsOf } from '../records/ownedRecords.ts';
import { stories } from '../records/stories.ts';
import { walks } from '../records/walks.ts';

/** An event in the friends' feed. The phone gives an event of the day one `referenceKey`, so repeats are ignored. */
export const activities = family({
  name: 'activity',
  row: z.object({
    eventType: shortText,
    action: text.pipe(z.string().max(1000)),
    points: number,
    referenceKey: maybe(text.pipe(z.string().max(200))),
    createdAt: time,
  }),
  key: ({ referenceKey, eventType, createdAt }) => referenceKey || `${eventType} ${createdAt}`,
  at: (activity) => activity.createdAt,
  again: 'keeps the first',
});

/** A share to another app. The shared text can hold weight, sleep and heart rate, so it is not stored. */
export const shares = family({
  name: 'share',
  row: z.object({
    platform: shortText,
    action: text.pipe(z.string().max(1000)),
    referenceKey: shortText,
    createdAt: time,
  }),
  key: (share) => share.referenceKey,
  at: (share) => share.createdAt,
  again: 'keeps the first',
});

const families = [stories, activities, shares];

/** An entry of the feed is a record of its owner. */
export type Entry = Pick<RecordRow, 'owner' | 'family' | 'key'>;

export const feedIdOf = ({ owner, key }: Entry) => `${owner}:${key}`;

/** The entry that the app means, if the user may see it. */
export async function findEntry(db: Db, user: string, feedType: string, feedId: string): Promise<Entry | undefined> {
  const [owner = '', ...rest] = feedId.split(':');
  const key = rest.join(':');
  const source = families.find(({ name }) => name === feedType);
  if (!source || (owner !== user && !(await areFriends(db, user, owner)))) return undefined;
  const found = await recordsOf(db, [owner], source).where('key', '=', key).executeTakeFirst();
  return found && { owner, family: feedType, key };
}

const POINTS: Record<string, number> = {
  walk_started: 12,
  step_goal_completed: 10,
  burn_goal_completed: 14,
  challenge_created: 15,
};
const MOST_POINTS = 16;

function pointsFor({ eventType, points }: z.output<typeof activities.row>) {
  if (eventType === 'walk_completed') return points === MOST_POINTS ? MOST_POINTS : 12;
  return POINTS[eventType] ?? Math.min(MOST_POINTS, Math.max(0, points));
}

/** Started and ended on the spot. A walk with its heart samples can fill 1 MB, so only the head of its JSON is read. */
async function isEmptyWalk(db: Db, owner: string, key: string) {
  const walk = await db
    .selectFrom('records')
    .select(sql<string>`substr(data, 1, 500)`.as('head'))
    .where('owner', '=', owner)
    .where('family', '=', walks.name)
    .where('key', '=', key)
    .executeTakeFirst();
  return walk?.head.includes('"adim":0,"mesafe":0,');
}

/** What the entry tells; nothing when it is not for the feed. */
async function contentOf(db: Db, { owner, family, data }: Entry & { data: string }) {
  const row = JSON.parse(data);
  if (family === stories.name) {
    return { action: `${row.title} baslikli basari hikayesini paylasti`, event_type: 'story_published', puan: 10 };
  }
  if (family === shares.name) return { action: row.action, puan: 0 };
  if (row.eventType === 'story_published') return undefined; // the story itself is there
  if (row.eventType === 'walk_completed') {
    const [, , ...id] = String(row.referenceKey).split(':');
    if (await isEmptyWalk(db, owner, id.join(':'))) return undefined;
  }
  return { action: row.action, event_type: row.eventType, puan: pointsFor(row) };
}

/** No day of friends has more entries, but one account could tell so many that the store cannot look them up. */
const MOST_ENTRIES = 1000;

/**
 * What the user and the active friends did on a day, newest first. Friends see today and the six days before, as of their
 * figures: older walks would tell whoever was added today when somebody leaves home.
 */
export async function entriesOf({ db, owner, now, zone }: Pick<Ask, 'db' | 'owner' | 'now' | 'zone'>, day: DayKey) {
  const { from, before } = boundsOfDay(day, zone);
  const isShownToFriends = day >= addDays(dayOf(now, zone), -6);
  const found = await recordsOf(db, isShownToFriends ? await circleOf(db, owner) : [owner], ...families)
    .where('at', '>=', from)
    .where('at', '<', before)
    .orderBy('at', 'desc')
    .limit(MOST_ENTRIES)
    .execute();
  const told = found.map(async (entry) => {
    const content = await contentOf(db, entry);
    return content && { ...entry, content, tarih: String(JSON.parse(entry.data).createdAt) };
  });
  return (await Promise.all(told)).filter((entry) => entry !== undefined);
}
