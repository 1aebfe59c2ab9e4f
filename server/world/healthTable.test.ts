import { expect, test, vi } from 'vitest';
import type { Owner } from '../http/calls.ts';
import { dayOf } from '../http/days.ts';
import { ownerInTest } from '../testing/ownerInTest.ts';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();

/** Members of a country, each with 10 steps more than the one before; only the first ones tell their weight. */
async function membersIn(country: string, count: number, weighed = count) {
  const now = new Date().toISOString();
  const day = dayOf(now, 'Europe/Istanbul'); // there the next one has begun
  const members = Array.from({ length: count }, (_, i) => ({ i, id: ownerInTest(`${country} ${i}`) }));
  const accounts = members.map(({ id }) => ({
    ...{ id, country, name: 'Deniz', email: `${id}@example.com`, username: id, usernameKey: id },
    ...{ role: 'user' as const, status: 'active' as const, createdAt: now, usedAt: now },
  }));
  const readings = members.flatMap(({ i, id: owner }) =>
    Object.entries({ steps: 1000 + 10 * i, calories: 2040 + i }).map(([metric, value]) => ({
      ...{ owner, metric, value, id: metric, unit: '', source: 'device', day, slot: day },
      ...{ recordedAt: now, changedAt: now },
    })),
  );
  const record = (owner: Owner, family: string, key: string, figures: object) => ({
    ...{ owner, family, key, at: now, changedAt: now, data: JSON.stringify({ recordedAt: now, ...figures }) },
  });
  const records = members.flatMap(({ i, id }) => [
    record(id, 'body_goal', 'latest', { heightCm: 170 }),
    ...(i < weighed ? [record(id, 'weighing', now, { weight: 70 + i })] : []),
  ]);
  await server.db.insertInto('accounts').values(accounts).execute();
  await server.db.insertInto('readings').values(readings).execute();
  await server.db.insertInto('records').values(records).execute();
}

test('countries show the rounded means of their members, but never those of fewer than 50', async () => {
  vi.setSystemTime('2026-03-28T22:10:00Z');
  await membersIn('Germany', 50, 49);
  await membersIn('France', 49);
  await membersIn('Turkiye', 26);
  await membersIn('Turkey', 24);
  const joker = await server.member({ country: 'Turkey' }); // none of these figures counts
  const recordedAt = new Date().toISOString();
  await joker.post('/endpoints/body_metrics.php?action=save', { recordedAt, currentWeight: 1e9, heightCm: 1 });
  const steps = { id: 'a', unit: '', source: 'device', recordedAt, metric: 'steps', value: 1e9 };
  await joker.post('/endpoints/health_metric.php?action=upsert', steps);
  const means = { avg_steps: 1200, avg_calories: 2100, avg_height: 170, users: 50 }; // of 1245 steps and 2064.5 kcal
  const germany = { country_code: 'DE', country_name: 'Germany', ...means };
  const turkey = { country_code: 'TR', country_name: 'Turkey', ...means, avg_steps: 1100, avg_weight: 82 };

  const { ulkeler } = (await server.phone().get('/dunya_saglik_tablosu.php?days=30')).body;
  expect(ulkeler).toHaveLength(2);
  expect(ulkeler).toEqual(expect.arrayContaining([germany, turkey]));
  expect((await joker.get('/dunya_saglik_tablosu.php?days=30')).body.ulkeler[0]).toEqual(turkey);
});
