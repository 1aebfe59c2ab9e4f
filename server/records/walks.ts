import { z } from 'zod';
import { flag, id, label, list, maybe, number, time } from '../http/shapes.ts';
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
  }),
  key: (walk) => walk.id,
  at: (walk) => walk.tarih,
  again: 'replaces',
});

export const walkCalls = [
  saveCall('/endpoints/walk_history.php?action=save', walks),
  listCall('/endpoints/walk_history.php?action=list', walks), // all of them: what is missing here comes again
];
