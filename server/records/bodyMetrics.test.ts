/*
 * Sends body figures over HTTP in awkward orders (late, emptied, repeated, from a clock that runs
 * ahead) and checks what a read then gives back. Every test makes its own member on the one shared
 * server, so the records of one test stay out of the others. What counts is `recordedAt`, not the
 * order of arrival.
 */
import { expect, test } from 'vitest';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();
const at = (hour: string) => `2026-03-25T${hour}:00:00.000Z`;

/** Sends the figures as a phone does: null for what the user has emptied. */
async function aMember() {
  const { id, post, get } = await server.member();
  const nothing = { heightCm: null, currentWeight: null, targetWeight: null, startWeight: null };
  return {
    save: (recordedAt: string, figures: object) =>
      post('/endpoints/body_metrics.php?action=save', {
        userId: id,
        user_id: id,
        recordedAt,
        ...nothing,
        ...figures,
      }),
    read: async () => (await get(`/endpoints/body_metrics.php?user_id=${id}`)).body,
  };
}

test('height and goals are those of the newest save, the weight is that of the newest weighing', async () => {
  const { save, read } = await aMember();
  expect(await read()).toEqual({ success: true, data: { history: [] } });
  await save(at('10'), { heightCm: 170, currentWeight: 72.5, targetWeight: 65, startWeight: 75 });
  await save(at('09'), { heightCm: 160, currentWeight: 73 });
  // Height and target make this the newest goal record, and its null replaces the start weight of
  // 75. The null `currentWeight` writes no weighing, so 72.5 stays the newest.
  await save(at('11'), { heightCm: 171, targetWeight: 66 }); // the user has emptied the start weight
  // With every figure null nothing is stored. Otherwise this save, the newest of all, would empty
  // height and goals.
  await save(at('12'), {}); // from a phone that has not loaded the figures yet
  expect((await read()).data).toEqual({
    heightCm: 171,
    currentWeight: 72.5,
    targetWeight: 66,
    startWeight: null,
    history: [
      { recordedAt: at('09'), weight: 73 },
      { recordedAt: at('10'), weight: 72.5 },
    ],
  });
});

test('a new phone that never knew height and goals leaves them as they are', async () => {
  const { save, read } = await aMember();
  await save(at('10'), { heightCm: 170, currentWeight: 72.5, targetWeight: 65 });
  // `undefined` overrides the nulls of `nothing`, and JSON then leaves the field out, so the merge
  // keeps 170 and 65.
  await save(at('12'), { heightCm: undefined, currentWeight: 72, targetWeight: undefined });
  expect((await read()).data).toMatchObject({ heightCm: 170, currentWeight: 72, targetWeight: 65 });
});

test('a phone that catches up cannot put its own weight in place of what another one weighed', async () => {
  const { save, read } = await aMember();
  await save(at('10'), { currentWeight: 70 });
  await save(at('10'), { currentWeight: 72 });
  expect((await read()).data.history).toEqual([{ recordedAt: at('10'), weight: 70 }]);
});

test.each([
  { ahead: 'by hours', recordedAt: new Date(Date.now() + 3 * 3_600_000).toISOString() },
  { ahead: 'by years', recordedAt: '2099-01-01T00:00:00.000Z' },
])('a weighing from a phone whose clock runs ahead $ahead is not the newest for as long', async ({ recordedAt }) => {
  const { save, read } = await aMember();
  await save(recordedAt, { currentWeight: 80 });
  // If the first save ranked by its own time, 80 would stay the current weight for three hours, or
  // until 2099.
  await save(new Date(Date.now() + 1000).toISOString(), { currentWeight: 79 });
  expect((await read()).data.currentWeight).toBe(79);
});
