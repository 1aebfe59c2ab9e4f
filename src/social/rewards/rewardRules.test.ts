import { expect, test } from 'vitest';
import { earnedBadges } from './rewardRules.ts';

test.each([
  [{}, ''],
  [{ glasses: 7, steps: 9999, sleepHours: 6.9, challenges: { score: 0, completedCount: 0 } }, ''],
  [{ glasses: 8, steps: 10_000, sleepHours: 7 }, 'water-master 8, step-hunter 10000, sleep-balance 7'],
  [{ challenges: { score: 3, completedCount: 0 }, quizCount: 1 }, 'quiz-bilinci 0, challenge-player 0'],
])('%o earns "%s"', (figures, badges) => {
  expect(
    earnedBadges(figures)
      .map(({ id, value }) => `${id} ${value}`)
      .join(', '),
  ).toBe(badges);
});
