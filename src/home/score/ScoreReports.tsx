import { useTranslation } from 'react-i18next';
import { GroupHeading } from '../../ui/layout/GroupHeading.tsx';
import { Later } from '../../ui/layout/Later.tsx';
import { buildYearlyScorePoints, type TrendPoint } from './scoreTrends.ts';
import { type ChartProps, MiniBarChart, MonthlyTrendChart } from './TrendCharts.tsx';

const LOOKS = {
  score: { name: 'Score', unit: 'scoreCard.pointUnit', color: 'var(--blue)', digits: 0 },
  steps: { name: 'Steps', unit: 'scoreCard.stepUnit', color: 'var(--success)', digits: 0 },
  water: { name: 'Water', unit: 'scoreCard.glassUnit', color: 'var(--sky)', digits: 0 },
  weight: { name: 'Weight', unit: 'app.nutrition.survey.kg', color: 'var(--slate)', digits: 1 },
  calories: { name: 'Calories', unit: 'common.kcal', color: 'var(--heart)', digits: 0 },
};
type Series = keyof typeof LOOKS;

const REPORTED: Series[] = ['steps', 'water', 'weight', 'calories'];
const PERIODS = {
  weekly: (days: TrendPoint[]) => days.slice(-7),
  monthly: (days: TrendPoint[]) => days.slice(-30),
  yearly: buildYearlyScorePoints,
};

/** The charts under the card. Each series is a list of days that ends today. */
export function ScoreReports({ trends }: { trends: Record<Series, TrendPoint[]> }) {
  const { t } = useTranslation();
  const chart = (period: keyof typeof PERIODS, series: Series): ChartProps => {
    const { name, unit, ...look } = LOOKS[series];
    return {
      ...look,
      title: t(`scoreCard.${period}${name}`),
      suffix: t(unit),
      points: PERIODS[period](trends[series]),
    };
  };
  const badge = t('scoreCard.last12Months');
  return (
    <>
      <GroupHeading>{t('scoreCard.chartsTitle')}</GroupHeading>
      <MonthlyTrendChart {...chart('monthly', 'score')} subtitle={t('scoreCard.monthlyScoreSubtitle')} />
      <MonthlyTrendChart {...chart('yearly', 'score')} subtitle={t('scoreCard.yearlyScoreSubtitle')} badge={badge} />
      <MonthlyTrendChart
        {...chart('yearly', 'calories')}
        subtitle={t('scoreCard.yearlyCaloriesSubtitle')}
        badge={badge}
      />
      <Later>
        <GroupHeading>{t('scoreCard.weeklyReport')}</GroupHeading>
        {REPORTED.map((series) => (
          <MiniBarChart key={series} {...chart('weekly', series)} />
        ))}
        <GroupHeading>{t('scoreCard.monthlyReport')}</GroupHeading>
        {REPORTED.map((series) => (
          <MonthlyTrendChart key={series} {...chart('monthly', series)} />
        ))}
      </Later>
    </>
  );
}
