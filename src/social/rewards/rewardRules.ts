import type { FriendChallengeLeaderboardRow } from '../../core/records/social/friendChallenges.ts';

/** Glasses, steps, sleep and calories are today's, the rest are of all time. A figure that could not be read is missing. */
export type RewardFigures = Partial<
  Record<
    | 'lifetimePoints'
    | 'glasses'
    | 'steps'
    | 'sleepHours'
    | 'calories'
    | 'quizCount'
    | 'quizPoints'
    | 'jumps'
    | 'basketPoints'
    | 'tasks',
    number
  > & {
    challenges: Pick<FriendChallengeLeaderboardRow, 'score' | 'completedCount'>;
  }
>;

export interface RewardBadge {
  id: string;
  icon: string;
  /** Names the title and description under `awardsScreen.badges`. */
  area: string;
  /** Names the text of the value under `awardsScreen.values`. */
  kind: string;
  value: number;
}

export function earnedBadges(figures: RewardFigures): RewardBadge[] {
  const { lifetimePoints = 0, glasses = 0, steps = 0, sleepHours = 0, calories = 0, challenges } = figures;
  const { quizCount = 0, quizPoints = 0, jumps = 0, basketPoints = 0, tasks = 0 } = figures;
  const rules: [isEarned: boolean, id: string, icon: string, area: string, kind: string, value: number][] = [
    [lifetimePoints > 0, 'score-rozet', '🏅', 'score', 'points', lifetimePoints],
    [glasses >= 8, 'water-master', '💧', 'water', 'glasses', glasses],
    [steps >= 10_000, 'step-hunter', '👣', 'steps', 'steps', steps],
    [sleepHours >= 7, 'sleep-balance', '😴', 'sleep', 'hours', sleepHours],
    [calories > 0, 'nutrition-tracker', '🍽️', 'calories', 'kcal', calories],
    [quizCount > 0, 'quiz-bilinci', '🥗', 'quiz', 'points', quizPoints],
    [jumps > 0, 'jump-session', '🦘', 'jump', 'jumps', jumps],
    [basketPoints > 0, 'food-basket-player', '🧺', 'foodBasket', 'points', basketPoints],
    [tasks > 0, 'task-finisher', '✅', 'tasks', 'tasks', tasks],
    [(challenges?.score ?? 0) > 0, 'challenge-player', '🏁', 'challenge', 'completed', challenges?.completedCount ?? 0],
  ];
  return rules
    .filter(([isEarned]) => isEarned)
    .map(([, id, icon, area, kind, value]) => ({ id, icon, area, kind, value }));
}
