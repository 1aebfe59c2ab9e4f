import { afterEach, expect, test, vi } from 'vitest';
import { startServer } from '../testing/testServer.ts';

const server = await startServer();
afterEach(() => void vi.useRealTimers());
const at = (time: string) => `2026-03-25T${time}:00.000Z`;

test('what the server knows of today takes the place of what the phone shows, and the rest is left out', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(at('12:00')) });
  const email = 'deniz@example.com';
  const { id, get, post } = await server.member({ name: 'Deniz', email, country: 'Turkey' });
  const read = (metric: string, value: number, recordedAt: string) =>
    post('/endpoints/health_metric.php?action=upsert', {
      id: `${metric} ${recordedAt}`,
      metric,
      value,
      unit: '',
      source: 'device',
      recordedAt,
    });
  const paths = ['/get_daily_stats.php', '/get_gunluk_veriler.php'];
  for (const path of paths) expect(await get(path)).toEqual({ status: 200, body: {} });

  const figures = { steps: 6400, water: 7, calories: 1450, sleep: 7.5 };
  for (const [metric, value] of Object.entries(figures)) await read(metric, value, at('10:00'));
  await read('water', 20, '2026-03-24T20:59:00.000Z'); // yesterday
  await post('/goals/calorie', { value: 1800 });
  expect((await get('/get_daily_stats.php')).body).toEqual({ adim: 6400, su: 7, kalori: 1450, uyku: 7.5 });
  expect((await get('/get_gunluk_veriler.php')).body).toEqual({ adim: 6400, su: 7, kalori: 1450, hedefKalori: 1800 });
  // A phone that is past midnight already must not take these for figures of its new day.
  for (const path of paths) expect((await get(`${path}?day_key=2026-03-26`)).body).toEqual({});

  const identity = { role: 'user', userType: 'individual', sirketId: null, kurumsalUye: false };
  expect((await get('/get_user_data.php')).body).toEqual({ id, name: 'Deniz', email, country: 'Turkey', ...identity });
});
