import { expect, test, vi } from 'vitest';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();

/** Members of a country, each with twice the steps of the one before; only the first ones tell their weight. */
async function membersIn(country: string, count: number, weighed: number) {
  const members = await Promise.all(Array.from({ length: count }, () => server.member({ country })));
  const recordedAt = new Date().toISOString();
  for (const [i, { post }] of members.entries()) {
    const reading = { id: 'a', unit: '', source: 'device', recordedAt, metric: 'steps', value: 1000 * 2 ** i };
    await post('/endpoints/health_metric.php?action=upsert', reading);
    const body = { recordedAt, currentWeight: i < weighed ? 70 + i : null, heightCm: 170 };
    await post('/endpoints/body_metrics.php?action=save', body);
  }
  return members;
}

test('countries show the means of their members, but never those of a few', async () => {
  vi.setSystemTime('2026-03-28T22:10:00Z'); // on the members' phones the next day has begun
  await membersIn('Germany', 5, 4);
  await membersIn('France', 4, 4);
  const [ayse] = await membersIn('Turkiye', 3, 3);
  await membersIn('Turkey', 2, 2);
  const joker = await server.member({ country: 'Turkey' }); // none of these figures counts
  const recordedAt = new Date().toISOString();
  await joker.post('/endpoints/body_metrics.php?action=save', { recordedAt, currentWeight: 1e9, heightCm: 1 });
  const steps = { id: 'a', unit: '', source: 'device', recordedAt, metric: 'steps', value: 1e9 };
  await joker.post('/endpoints/health_metric.php?action=upsert', steps);
  const germany = { country_code: 'DE', country_name: 'Germany', avg_steps: 6200, avg_height: 170, users: 5 };
  const turkey = { ...germany, country_code: 'TR', country_name: 'Turkey', avg_steps: 2000, avg_weight: 71 };

  const { ulkeler } = (await server.phone().get('/dunya_saglik_tablosu.php?days=30')).body;
  expect(ulkeler).toHaveLength(2);
  expect(ulkeler).toEqual(expect.arrayContaining([germany, turkey]));
  expect((await ayse?.get('/dunya_saglik_tablosu.php?days=30'))?.body.ulkeler[0]).toEqual(turkey);
});
