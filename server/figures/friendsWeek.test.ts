import { expect, test, vi } from 'vitest';
import { befriend, setStatus } from '../friends/friendships.ts';
import { startServer } from '../testing/testServer.ts';

const broken = vi.hoisted(() => new Set<string>());
vi.mock('./dayFigures.ts', async (original) => {
  const real = await original<typeof import('./dayFigures.ts')>();
  const dayFigures: typeof real.dayFigures = async (db, metric, days) => {
    if (broken.has(days.owner)) throw new Error('damaged row');
    return real.dayFigures(db, metric, days);
  };
  return { ...real, dayFigures };
});

const server = await startServer();

async function walker(steps: number) {
  const member = await server.member();
  const reading = { metric: 'steps', unit: 'step', source: 'device_steps', recordedAt: new Date().toISOString() };
  await member.post('/endpoints/health_metric.php?action=upsert', {
    ...reading,
    id: 'steps',
    userId: member.id,
    value: steps,
  });
  return member;
}

/** The best day of each member in the reply. */
async function seenBy({ get }: Awaited<ReturnType<typeof walker>>) {
  const weeks: { userId: string; steps: number[] }[] = (await get('/endpoints/health_metric.php?action=friends')).body
    .data;
  return Object.fromEntries(weeks.map(({ userId, steps }) => [userId, Math.max(...steps)]));
}

test('tells the believable figures of active friends, and one who fails does not fail the rest', async () => {
  const [me, friend, cheat, paused, failing] = await Promise.all([
    walker(1),
    walker(2),
    walker(9e6),
    walker(4),
    walker(5),
    walker(6),
  ]);
  for (const { id } of [friend, cheat, paused, failing]) await befriend(server.db, me.id, id);
  await setStatus(server.db, paused.id, me.id, 'suspended');
  broken.add(failing.id);
  expect(await seenBy(me)).toEqual({ [me.id]: 1, [friend.id]: 2, [cheat.id]: 0 });
  expect(await seenBy(paused)).toEqual({ [paused.id]: 4 });
});
