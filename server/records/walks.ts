import { z } from 'zod';
import { flag, id, list, maybe, number, text, time } from '../http/shapes.ts';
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
    walkMode: maybe(text),
    gida: maybe(text),
    consumptionEntryId: maybe(text),
    hedefKalori: maybe(number),
    yakilanKalori: maybe(number),
    burnCompleted: maybe(flag),
    heartTrackingEnabled: maybe(flag),
    heartSource: maybe(text),
    heartSampleCount: maybe(number),
    heartMinBpm: maybe(number),
    heartMaxBpm: maybe(number),
    heartAvgBpm: maybe(number),
    heartSamples: maybe(list(z.object({ time: text, bpm: number }))),
    createdAt: maybe(time),
  }),
  key: (walk) => walk.id,
  at: (walk) => walk.tarih,
  again: 'replaces',
});

export const walkCalls = [
  saveCall('/endpoints/walk_history.php?action=save', walks),
  listCall('/endpoints/walk_history.php?action=list', walks), // all of them: what is missing here comes again
];
