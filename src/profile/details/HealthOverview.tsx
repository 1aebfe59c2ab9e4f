import { useTranslation } from 'react-i18next';
import { formatDateTime, formatNumber, UNKNOWN } from '../../core/i18n/format.ts';
import { translateStored } from '../../core/i18n/storedTexts.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { DAY_STEPS_KEYS, HEALTH_METRICS } from '../../core/records/daily/healthMetrics.ts';
import { CONSUMPTION_LOG } from '../../core/records/nutrition/consumptionLog.ts';
import { SLEEP_RECORDS } from '../../core/records/sleep/sleep.ts';
import {
  getLocalizedNonWaterBeverageTitle,
  isSameTitle,
  NON_WATER_BEVERAGES,
} from '../../habits/water/beverageCatalogue.ts';
import { readWaterDay } from '../../habits/water/waterService.ts';
import { getLocalizedHungryFoodTitle } from '../../nutrition/foodTitles.ts';
import { fetchUykuVerisi } from '../../sleep/analysis/sleepAnalysisService.ts';
import { formatScore } from '../../sleep/sleepFormat.ts';
import { LinkButton } from '../../ui/forms/LinkButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { BASKET_RECORDS } from '../calorieBasket.ts';
import { formatKcal } from './format.ts';
import { readDrinks, readFoodDay, readNight, readStepDay, refreshStepDay } from './healthService.ts';
import { ProgressStat } from './ProgressStat.tsx';

const SLEEP_TARGET_HOURS = 8;
/** Drinks have no target: each fills this much of the bar. */
const SHARE_PER_DRINK = 0.18;

function WaterStat() {
  const { t } = useTranslation();
  const status = useScreenData({ read: ({ id }) => readWaterDay(id), watch: [HEALTH_METRICS] });
  const day = status.data;
  const figure = day && {
    value: formatNumber(day.waterCount),
    share: day.waterCount / day.targetGlasses,
    target: t('profileDetail.metrics.glassTarget', { value: formatNumber(day.targetGlasses) }),
  };
  return <ProgressStat label={t('profileScreen.water')} color="var(--sky)" status={status} figure={figure} />;
}

function DrinksStat() {
  const { t } = useTranslation();
  const status = useScreenData({ read: ({ id }) => readDrinks(id), watch: [CONSUMPTION_LOG] });
  const drinks = status.data;
  const figure = drinks && {
    value: formatNumber(drinks.count),
    share: drinks.count * SHARE_PER_DRINK,
    target: t('profileScreen.otherLiquidsCalories', { calories: formatNumber(drinks.calories) }),
    lines: [t('profileScreen.otherLiquidsToday', { count: drinks.count })],
  };
  return <ProgressStat label={t('profileScreen.otherLiquids')} color="var(--slate)" status={status} figure={figure} />;
}

function StepsStat() {
  const { t } = useTranslation();
  const status = useScreenData({
    read: ({ id }) => readStepDay(id),
    refresh: ({ id }) => refreshStepDay(id),
    watch: DAY_STEPS_KEYS,
  });
  const steps = status.data;
  const line = (name: string, value?: number) =>
    t(`profileScreen.${name}`, { replace: { count: formatNumber(value) } });
  const figure = steps && {
    value: formatNumber(steps.total),
    share: steps.total / steps.target,
    target: t('profileDetail.metrics.stepTarget', { value: formatNumber(steps.target) }),
    lines: [
      line('healthConnectSteps', status.remote),
      line('appSteps', steps.app),
      line('totalStepsLine', steps.total),
    ],
  };
  return <ProgressStat label={t('profileScreen.steps')} color="var(--success)" status={status} figure={figure} />;
}

function SleepStat() {
  const { t } = useTranslation();
  const status = useScreenData({
    read: ({ id }) => readNight(id),
    refresh: ({ id }) => fetchUykuVerisi(id),
    watch: SLEEP_RECORDS,
  });
  const { data } = status;
  const hours = (value: number) =>
    `${formatNumber(value, { maximumFractionDigits: 1 })}${t('profileScreen.hourShort')}`;
  const moment = (time?: number | null) => ({ value: time ? formatDateTime(time) : UNKNOWN });
  const figure = data && {
    value: data.night ? hours(data.night.hours) : UNKNOWN,
    share: (data.night?.hours ?? 0) / SLEEP_TARGET_HOURS,
    target: t('app.profile.goal', { value: hours(SLEEP_TARGET_HOURS) }),
    lines: [
      t('profileScreen.sleepScoreLine', { score: formatScore(data.night?.score) }),
      t('profileScreen.sleepStartLine', moment(data.start)),
      t('profileScreen.sleepEndLine', moment(data.end)),
      t('app.profile.sleepSessionsOfWeek', { value: formatNumber(data.sessionsOfWeek) }),
    ],
  };
  return <ProgressStat label={t('profileScreen.sleep')} color="var(--blue)" status={status} figure={figure} />;
}

function CaloriesStat() {
  const { t } = useTranslation();
  const status = useScreenData({ read: ({ id }) => readFoodDay(id), watch: BASKET_RECORDS });
  const day = status.data;
  const figure = day && {
    value: formatKcal(day.consumed),
    share: day.consumed / day.target,
    target: t('profileDetail.metrics.calorieTarget', { value: formatNumber(day.target) }),
    lines: [t(day.foods.length > 0 ? 'profileScreen.calorieSourcesTitle' : 'profileScreen.calorieSourcesEmpty')],
  };
  const titleOf = (title: string) => {
    const drink = NON_WATER_BEVERAGES.find((known) => isSameTitle(known.title, title));
    return drink ? getLocalizedNonWaterBeverageTitle(drink, t) : translateStored(getLocalizedHungryFoodTitle(title, t));
  };
  return (
    <ProgressStat label={t('profileScreen.dailyCalories')} color="var(--heart)" status={status} figure={figure}>
      {day && day.foods.length > 0 && (
        <ValueRows>
          {day.foods.map(({ id, title, calories }) => (
            <ValueRow key={id} label={<bdi translate="no">{titleOf(title)}</bdi>} value={formatKcal(calories)} />
          ))}
        </ValueRows>
      )}
    </ProgressStat>
  );
}

export function HealthOverview() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  return (
    <SectionCard title={t('profileScreen.healthOverview')} hint={t('profileScreen.healthOverviewBody')}>
      <WaterStat />
      <DrinksStat />
      <StepsStat />
      <SleepStat />
      <CaloriesStat />
      <LinkButton onClick={() => navigation.navigate('AnaSayfaCanliEntegre')}>
        {t('profileScreen.openTracking')}
      </LinkButton>
    </SectionCard>
  );
}
