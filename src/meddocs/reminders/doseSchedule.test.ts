import { expect, test, vi } from 'vitest';
import type { DayKey } from '../../shared/days.ts';
import {
  dosesAhead,
  findLatestMissedDoseAt,
  readDay,
  readSchedule,
  readTimes,
  type Schedule,
  type ScheduleFields,
  saatMetinleriniDogrula,
} from './doseSchedule.ts';

// Behind UTC, and the clocks change on 8 March 2026.
vi.stubEnv('TZ', 'America/New_York');

const at = (local: string) => new Date(`2026-${local}`).getTime();
const NOW = at('03-06T21:30'); // already 7 March in UTC
const scheduleOf = (fields: Partial<ScheduleFields>) =>
  readSchedule(
    { kullanimSikligi: 'Gunluk 1 kez', saatler: ['08:00'], baslangicTarihi: '', ...fields },
    NOW,
  ) as Schedule;

test.each([
  { why: 'daily, over the clock change', fields: {}, first: ['03-07T08:00', '03-08T08:00'], count: 29 },
  { why: 'a time given twice', fields: { saatler: ['22:00', '22:00'] }, first: ['03-06T22:00'], count: 30 },
  {
    why: 'weekly, counted from the start day',
    fields: { kullanimSikligi: 'Haftalik', baslangicTarihi: '2025-01-06' },
    first: ['03-09T08:00', '03-16T08:00'],
    count: 4,
  },
  {
    why: 'every second day',
    fields: { kullanimSikligi: 'Gun asiri', baslangicTarihi: '05.03.2026', bitisTarihi: '11.03.2026' },
    first: ['03-07T08:00', '03-09T08:00', '03-11T08:00'],
    count: 3,
  },
  { why: 'nothing before the start', fields: { baslangicTarihi: '01.05.2026' }, first: ['05-01T08:00'], count: 30 },
  { why: 'a long course', fields: { bitisTarihi: '2027-01-01' }, first: ['03-07T08:00'], count: 119 },
  {
    why: 'an end before the start',
    fields: { baslangicTarihi: '2026-04-02', bitisTarihi: '2026-04-01' },
    first: [],
    count: 0,
  },
  {
    why: 'weekly, with an end before the first Monday',
    fields: { kullanimSikligi: 'Haftalik', weekday: 1, baslangicTarihi: '2026-03-10', bitisTarihi: '2026-03-14' },
    first: [],
    count: 0,
  },
])('doses ahead: $why', ({ fields, first, count }) => {
  const { doses } = dosesAhead(scheduleOf(fields), NOW);
  expect(doses.slice(0, first.length)).toEqual(first.map(at));
  expect(doses).toHaveLength(count);
});

test('the day of the clock change has 23 hours between its doses', () => {
  const [saturday = 0, sunday = 0] = dosesAhead(scheduleOf({}), NOW).doses;
  expect((sunday - saturday) / 3_600_000).toBe(23);
});

test.each([
  [{ kullanimSikligi: 'Gerektikce' }, 'frequency'],
  [{ kullanimSikligi: '' }, 'frequency'],
  [{ saatler: [] }, 'times'],
  [{ saatler: ['8:00'] }, 'times'],
  [{ saatler: ['24:00'] }, 'times'],
  [{ bitisTarihi: 'soon' }, 'date'],
])('%j has no schedule', (fields, fault) => expect(scheduleOf(fields)).toBe(fault));

test('only dates that exist and have one meaning are read', () => {
  expect(['1.5.2027', ' 2027-05-01', '30.02.2027', '01/05/2027', '01.05.27'].map(readDay)).toEqual([
    '2027-05-01',
    '2027-05-01',
    null,
    null,
    null,
  ]);
});

test('a dose is late for six hours, and a weekly one for two days if the one before it has rung', () => {
  const missed = (fields: Partial<ScheduleFields>) => findLatestMissedDoseAt(scheduleOf(fields), NOW);
  expect(missed({ saatler: ['15:30', '15:29'] })).toBe(at('03-06T15:30'));
  expect(missed({ saatler: ['15:29', '21:31'] })).toBeUndefined();
  const weekly = (day?: DayKey) =>
    missed({ kullanimSikligi: 'Haftalik', saatler: ['21:00'], lastRung: day && { day, times: ['21:00'] } });
  expect(weekly('2026-02-27')).toBe(at('03-06T21:00'));
  expect(weekly('2026-02-20')).toBeUndefined(); // the phone was away, and nobody knows what was taken
  expect(weekly()).toBeUndefined(); // its day may only be that of the scan
});

test.each([
  ['12:30 a.m., 12 pm', ['00:30', '12:00']],
  ['8PM 9.15 P. M.', ['20:00', '21:15']],
  ['8:00 8:00 PM', ['08:00', '20:00']],
  ['20:00 PM', undefined],
  ['13 pm', undefined],
  ['8, 9 pm', undefined],
  ['오후 8:00', undefined],
])('"%s" are the times %s', (typed, times) => {
  const read = readTimes(typed);
  expect(saatMetinleriniDogrula(read) ? read : undefined).toEqual(times);
});
