import { expect, test } from 'vitest';
import { leaderboardEvents } from './voiceModules.ts';

const RANK_UP = 'onLeaderboardRankUp';
const TOP_THREE = 'onLeaderboardTopThree';
const FIRST = ['onLeaderboardFirstPlace', 'onFriendLeaderboardLeader'];

test.each([
  { previous: 0, rank: 2, events: [TOP_THREE] },
  { previous: 0, rank: 1, events: [TOP_THREE, ...FIRST] },
  { previous: 5, rank: 2, events: [RANK_UP, TOP_THREE] },
  { previous: 2, rank: 1, events: [RANK_UP, ...FIRST] },
  { previous: 1, rank: 1, events: [] },
  { previous: 2, rank: 4, events: [] },
])('from rank $previous to $rank: $events', ({ previous, rank, events }) => {
  expect(leaderboardEvents(rank, previous)).toEqual(events);
});
