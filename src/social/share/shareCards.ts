import type { TFunction } from 'i18next';
import { formatNumber, formatPercent, formatPoints, UNKNOWN } from '../../core/i18n/format.ts';
import type { BodyMetricsState } from '../../core/records/body/bodyMetrics.ts';
import { bodyProgress, buildWeightChart, type ShareWeightChart } from './bodyProgress.ts';

/** What is missing was not measured, or could not be read. */
export interface ShareFigures {
  userName: string;
  /** Else neither lost kilograms nor saved calories are told. */
  isLosingAnAim: boolean;
  water?: { value: number; target: number };
  steps?: { value: number; target: number };
  sleep?: { hours: number; score: number | null } | null;
  jumps?: number;
  basket?: { points: number; rounds: number };
  calories?: { value: number; target: number; saved: number };
  points: number;
  quiz?: { success: number; count: number; points: number; last?: { correct: number; total: number } };
  body?: BodyMetricsState;
}

export interface ShareStatCard {
  id: string;
  icon: string;
  title: string;
  value: string;
  detail: string;
  /** Missing when there is nothing to tell. */
  shareText?: string;
  chart?: ShareWeightChart | null;
}

type Content = Omit<ShareStatCard, 'id' | 'icon' | 'title'>;

const whole = (figures: Record<string, number | null | undefined>) =>
  Object.fromEntries(Object.entries(figures).map(([name, value]) => [name, formatNumber(value)]));
const ofTarget = ({ value, target }: { value: number; target: number }) =>
  `${formatNumber(value)}/${formatNumber(target)}`;

function bodyContent(body: BodyMetricsState, isLosing: boolean, userName: string, t: TFunction): Content | undefined {
  const progress = bodyProgress(body, isLosing, new Date());
  if (progress.weight <= 0) return undefined;
  const hasLost = progress.lostKg > 0;
  const bmi = formatNumber(progress.bmi || null, 1);
  const weight = formatNumber(progress.weight, 1);
  const lostKg = formatNumber(progress.lostKg, { maximumFractionDigits: 1 });
  const withBmi = hasLost ? 'share.stats.bodyProgress.message' : 'app.social.bodyMessage';
  return {
    value:
      progress.bmi > 0 && isLosing
        ? t('share.stats.bodyProgress.valueWithLoss', { bmi, lostKg: hasLost ? `-${lostKg}` : lostKg })
        : t('share.stats.bodyProgress.valueOnlyWeight', { weight }),
    detail: hasLost ? t('share.stats.bodyProgress.detailWithLoss', { lostKg }) : t('share.stats.bodyProgress.detail'),
    shareText: t(progress.bmi > 0 ? withBmi : 'app.social.weightMessage', {
      userName,
      bmi,
      lostKg,
      currentWeight: weight,
    }),
    chart: buildWeightChart(progress.history),
  };
}

export function buildShareCards(figures: ShareFigures, t: TFunction): ShareStatCard[] {
  const { userName, isLosingAnAim, water, steps, sleep, jumps, basket, calories, points, quiz, body } = figures;
  const card = (id: string, icon: string, group: string, content?: Content | false | null): ShareStatCard => ({
    id,
    icon,
    title: t(`share.stats.${group}.title`),
    ...(content || { value: UNKNOWN, detail: t('world.noData') }),
  });
  const message = (group: string, values: Record<string, number | null | undefined>) =>
    t(`share.stats.${group}.message`, { userName, ...whole(values) });
  const hours = formatNumber(sleep?.hours, { maximumFractionDigits: 1 });
  const eaten = t('profileScreen.calorieBasketTodayConsumed', whole({ value: calories?.value ?? 0 }));
  const inUnit = (kind: string, value: number | string) =>
    t(`awardsScreen.values.${kind}`, { value: typeof value === 'number' ? formatNumber(value) : value });

  return [
    card(
      'water',
      '💧',
      'water',
      water && {
        value: inUnit('glasses', ofTarget(water)),
        detail: t('share.stats.water.detail'),
        shareText: message('water', water),
      },
    ),
    card(
      'steps',
      '👣',
      'steps',
      steps && {
        value: ofTarget(steps),
        detail: t('share.stats.steps.detail'),
        shareText: message('steps', steps),
      },
    ),
    card(
      'sleep',
      '😴',
      'sleep',
      sleep && {
        value: inUnit('hours', hours),
        detail: t('share.stats.sleep.detail', whole({ score: sleep.score })),
        shareText:
          sleep.score === null
            ? t('app.social.sleepMessage', { userName, hours })
            : t('share.stats.sleep.message', { userName, hours, score: formatNumber(sleep.score) }),
      },
    ),
    card(
      'jumps',
      '🦘',
      'jumps',
      jumps !== undefined && {
        value: inUnit('jumps', jumps),
        detail: t('share.stats.jumps.detail'),
        shareText: message('jumps', { value: jumps }),
      },
    ),
    card(
      'food-basket',
      '🧺',
      'foodBasket',
      basket && {
        value: inUnit('points', basket.points),
        detail: t('share.stats.foodBasket.detail', { count: basket.rounds }),
        shareText: message('foodBasket', { value: basket.points, count: basket.rounds }),
      },
    ),
    card(
      'calories',
      '🍽️',
      'calories',
      calories && {
        value: inUnit('kcal', ofTarget(calories)),
        detail: isLosingAnAim ? t('share.stats.calories.detail', whole({ value: calories.saved })) : eaten,
        shareText: isLosingAnAim ? message('calories', calories) : eaten,
      },
    ),
    card('score', '🏆', 'score', {
      value: inUnit('points', formatPoints(points)),
      detail: t('share.stats.score.detail'),
      shareText: t('share.stats.score.message', { userName, value: formatPoints(points) }),
    }),
    card(
      'healthy-food-quiz',
      '🥗',
      'healthyFoodQuiz',
      quiz && {
        value: formatPercent(quiz.success / 100),
        detail: quiz.last
          ? t('share.stats.healthyFoodQuiz.detailWithLast', whole({ ...quiz.last, quizTotal: quiz.count }))
          : t('share.stats.healthyFoodQuiz.detail'),
        shareText: message('healthyFoodQuiz', { score: quiz.points, success: quiz.success, total: quiz.count }),
      },
    ),
    {
      ...card('body-progress', '⚖️', 'bodyProgress', body && bodyContent(body, isLosingAnAim, userName, t)),
      ...(!isLosingAnAim && { title: t('body.chart') }),
    },
  ];
}

/** One line for each card that has something to tell. */
export function shareAllText(cards: ShareStatCard[], t: TFunction): string {
  const lines = cards
    .filter(({ shareText }) => shareText)
    .map(({ icon, title, value, detail }) => `${icon} ${title}: ${value} (${detail})`);
  return `${t('share.allTitle')}\n\n${lines.join('\n')}`;
}
