import { z } from 'zod';
import { call } from '../http/calls.ts';
import { dayOfMaking, flag, id, label, list, maybe, number, time } from '../http/shapes.ts';
import { family, listCall, saveCall } from './ownedRecords.ts';

/** Finished walks. A phone sends one again when it has corrected how long it took. */
export const walks = family({
  name: 'walk_history',
  row: z.object({
    id,
    tarih: time,
    adim: number,
    mesafe: number,
    sure: number,
    walkMode: maybe(label),
    gida: maybe(label),
    consumptionEntryId: maybe(label),
    hedefKalori: maybe(number),
    yakilanKalori: maybe(number),
    burnCompleted: maybe(flag),
    heartTrackingEnabled: maybe(flag),
    heartSource: maybe(label),
    heartSampleCount: maybe(number),
    heartMinBpm: maybe(number),
    heartMaxBpm: maybe(number),
    heartAvgBpm: maybe(number),
    heartSamples: maybe(list(z.object({ time: label, bpm: number }))),
    createdAt: maybe(time),
    crossesMidnight: maybe(flag),
    dayKey: dayOfMaking,
  }),
  key: (walk) => walk.id,
  dated: (walk) => walk.tarih,
  at: (walk) => walk.tarih,
  again: 'replaces',
});

export const walkCalls = [
  saveCall('/endpoints/walk_history.php?action=save', walks),
  listCall('/endpoints/walk_history.php?action=list', walks), // all of them: what is missing here comes again

  // The list grows to megabytes, so a phone fetches it only when this has changed.
  call('GET /endpoints/walk_history.php?action=get_version', {
    session: 'user',
    demo: { success: true, count: 0 },
    answer: async ({ db, owner }) => {
      const { count, changedAt } = await db
        .selectFrom('records')
        .select(({ fn }) => [fn.countAll<number>().as('count'), fn.max('changedAt').as('changedAt')])
        .where('owner', '=', owner)
        .where('family', '=', walks.name)
        .executeTakeFirstOrThrow();
      return { success: true, count, version: `${count}:${changedAt ?? ''}` };
    },
  }),
];
