import texts from 'virtual:first-texts';
import { expect, test } from 'vitest';
import type { WalkHistoryEntry } from '../core/records/activity/walkHistory.ts';
import type { FriendChallenge } from '../core/records/social/friendChallenges.ts';
import { buildHomeCards } from './homeCards.ts';
import { greetingName, hasNewChallenge, latestWalkOf } from './homeRules.ts';

const aChallenge = (challenge: Partial<FriendChallenge>) =>
  ({
    creatorUserId: '8',
    endAt: '2026-05-10T00:00:00.000Z',
    participants: [{ userId: '7', status: 'pending' }],
    ...challenge,
  }) as FriendChallenge;

test.each([
  { challenge: {}, isNew: true, why: 'it waits for an answer' },
  { challenge: { participants: [] }, isNew: true, why: 'the user is not listed yet' },
  { challenge: { endAt: 'soon' }, isNew: true, why: 'an unreadable end has not passed' },
  { challenge: { endAt: '2026-05-01T00:00:00.000Z' }, isNew: false, why: 'it has ended' },
  { challenge: { creatorUserId: '7' }, isNew: false, why: 'the user made it' },
])('a challenge is news: $isNew, $why', ({ challenge, isNew }) => {
  expect(hasNewChallenge([aChallenge(challenge)], '7', Date.parse('2026-05-03'))).toBe(isNew);
});

test.each([
  { names: ['', ' Ayşe ', 'x@mail.org'], name: 'Ayşe' },
  { names: ['', '', 'deniz@mail.org'], name: 'deniz' },
  { names: ['{{name}}', 'Ayşe'], name: '' },
])('$names greets "$name"', ({ names, name }) => {
  const [record = '', userName = '', ...emails] = names;
  expect(greetingName(record, userName, ...emails)).toBe(name);
});

test('the latest walk is the latest in time, not in the list', () => {
  const walks = [
    { tarih: '2026-05-01T10:00:00.000Z', mesafe: 1 },
    { tarih: '2026-05-02T08:00:00.000Z', mesafe: 2 },
    {},
  ];
  expect(latestWalkOf(walks as WalkHistoryEntry[])?.mesafe).toBe(2);
  expect(latestWalkOf([])).toBeNull();
});

test('cards of companies show to their members alone, and titles stand in Turkish order', () => {
  const titles: Record<string, string> = {
    'home.routes.walkTitle': 'Çay',
    'home.routes.fallTitle': 'Cup',
    'home.vieTitle': 'Day',
  };
  const news = { walkRecords: '', challenges: '', isNewChallenge: false };
  const cards = (isCorporate: boolean) => buildHomeCards((key) => titles[key] ?? 'Z', isCorporate, news);
  expect(cards(true).length).toBeGreaterThan(cards(false).length);
  expect(
    cards(false)
      .slice(0, 3)
      .map(({ title }) => title),
  ).toEqual(['Cup', 'Çay', 'Day']);
});

test('home has the texts of its cards before all others come', () => {
  const missing: string[] = [];
  const has = (key: string) => key.split('.').reduce<unknown>((group, name) => Object(group)[name], texts);
  const t = (key: string) => {
    if (!has(key)) missing.push(key);
    return key;
  };
  buildHomeCards(t, true, { walkRecords: '', challenges: '', isNewChallenge: false });
  expect(missing, 'add them to build/firstTexts.ts').toEqual([]);
});
