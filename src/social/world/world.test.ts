/*
 * Checks the ranking and paging rules on the built-in sample and small tables, and `loadStats`
 * against a stubbed backend.
 */
import { expect, test, vi } from 'vitest';
import { startBackend } from '../../core/records/testing.ts';
import {
  advanceMetricPage,
  getCountryRank,
  lowestCountries,
  rankCountries,
  WORLD_HEALTH_SAMPLE,
  WORLD_METRICS,
  type WorldCountryStats,
} from './worldRules.ts';
import { loadStats } from './worldService.ts';

// Hoisted above the imports, so that the modules they load already find this `location`.
vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

const codes = (rows: WorldCountryStats[]) => rows.map((row) => row.country_code).join(' ');

test('a country has a rank in each metric', () => {
  const ranked = rankCountries(WORLD_HEALTH_SAMPLE);
  const turkey = ranked[2] as WorldCountryStats;
  // Turkey weighs 74 on average, behind 83, 79, 77 and 76, hence the 5.
  expect(WORLD_METRICS.map(({ field }) => getCountryRank(ranked, turkey, field))).toEqual([3, 3, 3, 3, 2, 7, 5, 7]);
});

test('the pages of a metric wrap around', () => {
  // 6 + 3 reaches 9, so it wraps; of 10 countries one is left at offset 9.
  expect([advanceMetricPage(6, 9), advanceMetricPage(6, 10), advanceMetricPage(0, 3)]).toEqual([0, 9, 0]);
});

test('steps break a tie, a missing score is last, and the first row as received is the user’s country', async () => {
  const ulkeler = [
    { country_code: 'FR' },
    { country_code: 'DE', avg_vie: 5, avg_steps: 1 },
    { country_code: 'IT', avg_vie: 5, avg_steps: 2 },
  ];
  startBackend({ dunya: { ulkeler } });
  const { ranked, ...rest } = await loadStats();
  // FR counts as 0. IT stays before DE among the lowest because the sort keeps the ranked order of
  // equal scores.
  expect([codes(ranked), codes(lowestCountries(ranked)), rest]).toEqual(['IT DE FR', 'FR IT DE', { homeCode: 'FR' }]);
});

test('the sample says why it is shown', async () => {
  startBackend({ dunya: 503 });
  expect(await loadStats()).toMatchObject({ homeCode: 'TR', sampleReason: 'world.liveUnavailable' });
  // A rejected fetch ends in the `catch` branch, unlike the 503 above.
  vi.stubGlobal('fetch', () => Promise.reject(new Error('offline')));
  expect(await loadStats()).toMatchObject({ sampleReason: 'world.connectionFallback' });
});
