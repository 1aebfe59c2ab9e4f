import { beforeEach, expect, test, vi } from 'vitest';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { VoiceNotificationService } from './VoiceNotificationService.ts';
import { LeaderboardVoiceModule } from './voiceModules.ts';

const RANK_UP = 'onLeaderboardRankUp';
const TOP_THREE = 'onLeaderboardTopThree';
const FIRST = ['onLeaderboardFirstPlace', 'onFriendLeaderboardLeader'];

beforeEach(() => {
  phone.store = memoryStore();
});

/** A ranking of so many people, with the user at `rank`. */
const ranking = (rank: number, people: number, score = 10) =>
  Array.from({ length: people }, (_, i) => ({
    name: i === rank - 1 ? 'Deniz' : `Friend ${i}`,
    score: score * (people - i),
  }));

test.each([
  { rows: [ranking(2, 5)], events: [TOP_THREE] },
  { rows: [ranking(1, 5)], events: [TOP_THREE, ...FIRST] },
  { rows: [ranking(5, 6), ranking(2, 6)], events: [RANK_UP, TOP_THREE] },
  { rows: [ranking(6, 7), ranking(5, 7)], events: [RANK_UP] },
  { rows: [ranking(2, 5), ranking(1, 5)], events: [TOP_THREE, RANK_UP, ...FIRST] },
  { rows: [ranking(1, 5), ranking(1, 5), ranking(4, 5)], events: [TOP_THREE, ...FIRST] },
  { rows: [ranking(1, 1)], events: [], why: 'without friends' },
  { rows: [ranking(1, 1), ranking(1, 2)], events: [TOP_THREE, ...FIRST], why: 'the first friend has come' },
  { rows: [ranking(1, 5, 0)], events: [], why: 'a week without points has no winner' },
  { rows: [ranking(2, 2), [...ranking(1, 1), { name: 'Friend', score: 10 }]], events: [TOP_THREE, RANK_UP, ...FIRST] },
])('case %#: a new rank is told: $events $why', async ({ rows, events }) => {
  const emit = vi.spyOn(VoiceNotificationService, 'emit').mockResolvedValue(true);
  for (const one of rows) await LeaderboardVoiceModule.trackLeaderboardSnapshot(one, 'Deniz');
  expect(emit.mock.calls.map(([event]) => event)).toEqual(events);
  emit.mockRestore();
});
