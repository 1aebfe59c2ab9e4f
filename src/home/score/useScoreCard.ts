import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import { mergeDayTrends } from '../../core/records/daily/dayTrends.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { WELLNESS_RECORDS } from '../wellnessDay.ts';
import { hesaplaPuanlar } from './scoreRules.ts';
import { loadScoreCard, refineScoreCardFromBackend, saveDayTotal } from './scoreService.ts';
import { allTimeTotal, buildWeightTrendPoints, withToday, withTotals } from './scoreTrends.ts';

export function useScoreCard() {
  const { t } = useTranslation();
  const status = useScreenData({ read: loadScoreCard, refresh: refineScoreCardFromBackend, watch: WELLNESS_RECORDS });
  const { user, data, remote } = status;
  const result = data && hesaplaPuanlar({ ...data.inputs, ...remote?.inputs }, t);

  const userId = user?.id;
  const toplam = result?.toplam;
  const today = data?.trends.score.at(-1)?.dayKey;
  useEffect(() => {
    if (userId && today && toplam !== undefined) void saveDayTotal(userId, toplam);
  }, [userId, today, toplam]);

  if (!data || !result) return { status };
  const days = mergeDayTrends(data.trends, remote?.trends);
  const score = withToday(withTotals(days.score, data.pastTotals), result.toplam);
  const trends = {
    score,
    steps: withTotals(days.steps),
    water: withTotals(days.water),
    calories: withTotals(days.calories),
    weight: buildWeightTrendPoints(data.weighings, days.steps),
  };
  return { status, card: { isLosingAnAim: data.inputs.isLosingAnAim, result, allTime: allTimeTotal(score), trends } };
}
