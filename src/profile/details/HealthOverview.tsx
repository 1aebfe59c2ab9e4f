/*
 * Builds the health overview of the profile, in which each stat component turns one part of the
 * Overview data into a text, a share for the bar and detail lines, and hands them to ProgressStat.
 * The data comes from useHealthOverview, which the page calls itself before passing the status
 * down. Formatted texts and raw shares are computed separately, so a value shown as unknown can
 * still have a bar at 0.
 */
import { useTranslation } from 'react-i18next';
import { formatDateTime, formatNumber, UNKNOWN } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { DAY_STEPS_KEYS } from '../../core/records/daily/healthMetrics.ts';
import { SLEEP_RECORDS } from '../../core/records/sleep/sleep.ts';
import { getLocalizedHungryFoodTitle } from '../../nutrition/foodTitles.ts';
import { phone } from '../../phone/index.ts';
import { formatScore } from '../../sleep/sleepFormat.ts';
import { LinkButton } from '../../ui/forms/LinkButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { BASKET_RECORDS } from '../calorieBasket.ts';
import { formatKcal } from '../formatKcal.ts';
import { type Overview, readOverview, refreshOverview } from './healthService.ts';
import { ProgressStat } from './ProgressStat.tsx';

const SLEEP_TARGET_HOURS = 8;
/** Drinks have no target: each fills this much of the bar. */
const SHARE_PER_DRINK = 0.18;

/**
 * The share is glasses drunk over the target: 6 of 8 gives 0.75. The target has to be above 0 for
 * the division to make sense.
 */
function WaterStat({ day }: { day: Overview['water'] }) {
  const { t } = useTranslation();
  const figure = {
    value: formatNumber(day.waterCount),
    share: day.waterCount / day.targetGlasses,
    target: t('profileDetail.metrics.glassTarget', { value: formatNumber(day.targetGlasses) }),
  };
  return <ProgressStat label={t('profileScreen.water')} color="var(--sky)" {...figure} />;
}

/**
 * The bar grows by a fixed step per drink, so 3 drinks give a share of 0.54. The place under the
 * bar's end, which holds the target in the other stats, carries the calories here.
 */
function DrinksStat({ drinks }: { drinks: Overview['drinks'] }) {
  const { t } = useTranslation();
  const figure = {
    value: formatNumber(drinks.count),
    share: drinks.count * SHARE_PER_DRINK,
    target: t('profileScreen.otherLiquidsCalories', { calories: formatNumber(drinks.calories) }),
    lines: [t('profileScreen.otherLiquidsToday', { count: drinks.count })],
  };
  return <ProgressStat label={t('profileScreen.otherLiquids')} color="var(--slate)" {...figure} />;
}

/**
 * The bar and the main value use steps.total; the count from the health store only adds a detail
 * line, and only where the phone offers VelmoraHealthConnect. That count is optional because it
 * comes from the refresh, which can end later than the local read.
 */
function StepsStat({ steps, fromHealthStore }: { steps: Overview['steps']; fromHealthStore?: number }) {
  const { t } = useTranslation();
  // The count sits inside replace so that i18next only inserts it into the text. As a direct
  // option, count would also take part in choosing a plural form, which an already formatted
  // string cannot do. A value of 0 is passed to formatNumber as null, the same as a missing one.
  const line = (name: string, value?: number) =>
    t(`profileScreen.${name}`, { replace: { count: formatNumber(value || null) } });
  const figure = {
    value: formatNumber(steps.total || null),
    share: steps.total / steps.target,
    target: t('profileDetail.metrics.stepTarget', { value: formatNumber(steps.target) }),
    lines: [
      ...(phone.VelmoraHealthConnect ? [line('healthConnectSteps', fromHealthStore)] : []),
      line('appSteps', steps.app),
      line('totalStepsLine', steps.total),
    ],
  };
  return <ProgressStat label={t('profileScreen.steps')} color="var(--success)" {...figure} />;
}

/**
 * Without a recorded night the value reads as unknown and the share is 0; with 6 hours the share
 * is 6 / 8 = 0.75. Start, end and the number of sessions are read from data itself, not from the
 * night, so they can be present without it.
 */
function SleepStat({ data }: { data: Overview['sleep'] }) {
  const { t } = useTranslation();
  // Used for both the slept hours and the target, so they share one format. The unit is trimmed
  // because the template already puts a space before it.
  const hours = (value: number) =>
    `${formatNumber(value, { maximumFractionDigits: 1 })} ${t('profileScreen.hourShort').trim()}`;
  // Null, undefined and 0 all count as no time and give the unknown text.
  const moment = (time?: number | null) => ({ value: time ? formatDateTime(time) : UNKNOWN });
  const figure = {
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
  return <ProgressStat label={t('profileScreen.sleep')} color="var(--blue)" {...figure} />;
}

/**
 * The share is calories eaten over the target, so 1500 of 2000 gives 0.75. The detail line serves
 * as a heading for the food rows if there are foods and as the empty text if not, so both
 * conditions on foods.length have to stay in step.
 */
function CaloriesStat({ day }: { day: Overview['food'] }) {
  const { t } = useTranslation();
  const figure = {
    value: formatKcal(day.consumed),
    share: day.consumed / day.target,
    target: t('profileDetail.metrics.calorieTarget', { value: formatNumber(day.target) }),
    lines: [t(day.foods.length > 0 ? 'profileScreen.calorieSourcesTitle' : 'profileScreen.calorieSourcesEmpty')],
  };
  return (
    <ProgressStat label={t('profileScreen.dailyCalories')} color="var(--heart)" {...figure}>
      {day.foods.length > 0 && (
        <ValueRows>
          {day.foods.map((food) => (
            <ValueRow
              key={food.id}
              label={<bdi translate="no">{getLocalizedHungryFoodTitle(food, t)}</bdi>}
              value={formatKcal(food.calories)}
            />
          ))}
        </ValueRows>
      )}
    </ProgressStat>
  );
}

/**
 * Kept apart from the component because the page needs the status, too: Profil waits for isLoading
 * to end before it mounts the lower sections, and keys them by the user's id. In the status, data
 * is the overview from readOverview, and remote is the step count that refreshOverview returns.
 */
export const useHealthOverview = () =>
  useScreenData({
    read: ({ id }) => readOverview(id),
    refresh: ({ id }) => refreshOverview(id),
    watch: [...DAY_STEPS_KEYS, ...SLEEP_RECORDS, ...BASKET_RECORDS],
  });

/**
 * Draws the stats as soon as the local data is there. status.remote may still be undefined then,
 * which affects only the health store line of the steps.
 */
export function HealthOverview({ status }: { status: ReturnType<typeof useHealthOverview> }) {
  const { data } = status;
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  return (
    <SectionCard title={t('profileScreen.healthOverview')} hint={t('profileScreen.healthOverviewBody')}>
      {data ? (
        <>
          <WaterStat day={data.water} />
          <DrinksStat drinks={data.drinks} />
          <StepsStat steps={data.steps} fromHealthStore={status.remote} />
          <SleepStat data={data.sleep} />
          <CaloriesStat day={data.food} />
        </>
      ) : (
        <PendingState of={status} />
      )}
      <LinkButton onClick={() => navigation.navigate('AnaSayfaCanliEntegre')}>
        {t('profileScreen.openTracking')}
      </LinkButton>
    </SectionCard>
  );
}
