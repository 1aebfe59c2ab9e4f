/*
 * Shows the day's water, steps, sleep, calories and heart rate as figures, two to a row.
 * `readHealthDay` gathers the values into one object, and `useScreenData` runs it along with a
 * refresh and a list of records to watch. `PendingState` stands in until there is data. Two local
 * helpers then turn the numbers into texts, and a measure with a target also gets its share of it.
 */
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { getDailyWellnessSummaryCache } from '../../core/records/daily/dailySummary.ts';
import { getHeartRateOfToday } from '../../core/records/daily/dayTrends.ts';
import { getDaySteps } from '../../core/records/daily/healthMetrics.ts';
import { getLastNightSleep } from '../../core/records/sleep/sleep.ts';
import type { UserInfo } from '../../core/session/session.ts';
import { readWaterDay } from '../../habits/water/waterService.ts';
import { refreshWellnessDay, WELLNESS_RECORDS } from '../../home/wellnessDay.ts';
import { readCalorieDay } from '../../nutrition/daily/calorieDay.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { Figure, Figures } from '../../ui/layout/Figures.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';

/**
 * The six reads run side by side, and one that rejects fails the whole read, so a half-filled day
 * is never returned. Results are matched by position: a new read must take the same place in both
 * lists.
 */
async function readHealthDay({ id }: UserInfo) {
  const [water, steps, { stepTarget }, night, calories, heartRate] = await Promise.all([
    readWaterDay(id),
    getDaySteps(id),
    getDailyWellnessSummaryCache(id),
    getLastNightSleep(id),
    readCalorieDay(id),
    getHeartRateOfToday(id),
  ]);
  return { water, steps, stepTarget, night, calories, heartRate };
}

export function HealthSection() {
  const { t } = useTranslation();
  const status = useScreenData({
    read: readHealthDay,
    refresh: ({ id }) => refreshWellnessDay(id),
    watch: WELLNESS_RECORDS,
  });
  if (!status.data) return <PendingState of={status} />;
  const { water, steps, stepTarget, night, calories, heartRate } = status.data;
  const text = (name: string, value?: number) => t(`profileDetail.metrics.${name}`, { value: formatNumber(value) });
  // With 6 of 8 glasses the share is 0.75; it is not capped here, so 10 of 8 gives 1.25. The
  // result is spread into a `Figure`, where a prop written after it wins: steps replace `value`
  // that way, so that 0 is formatted as null.
  const towards = (value: number, target: number, hint: string) => ({
    value: formatNumber(value),
    hint: text(hint, target),
    share: value / target,
  });
  // Without a recorded night, `undefined` goes to the formatter and the hint drops out too.
  const hours = formatNumber(night?.hours, { maximumFractionDigits: 1 });
  // A heart rate of 0 or less counts as no reading: it is formatted as null, without the unit.
  return (
    <Figures perRow={2}>
      <Figure picture="💧" label={text('water')} {...towards(water.waterCount, water.targetGlasses, 'glassTarget')} />
      <Figure
        picture="👟"
        label={text('steps')}
        {...towards(steps, stepTarget, 'stepTarget')}
        value={formatNumber(steps || null)}
      />
      <Figure picture="😴" label={text('sleep')} value={hours} hint={night && text('hours')} />
      <Figure picture="🔥" label={text('calories')} {...towards(calories.consumed, calories.target, 'calorieTarget')} />
      <Figure
        picture="❤️"
        label={text('heartRate')}
        value={heartRate > 0 ? t('app.heart.bpm', { value: formatNumber(heartRate) }) : formatNumber(null)}
      />
    </Figures>
  );
}
