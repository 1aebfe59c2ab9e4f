import { mdiShoePrint, mdiWalk } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { formatNumber, formatTime } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { ProgressBar } from '../../ui/charts/ProgressBar.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { Badge } from '../../ui/layout/Badge.tsx';
import { HeroCard } from '../../ui/layout/HeroCard.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import css from '../vitals.module.css';
import { PEDOMETER_DAILY_GOAL } from './stepService.ts';
import { useSteps } from './useSteps.ts';

function hintKeyOf({ status, source, isAllowed, steps }: ReturnType<typeof useSteps>): string {
  if (status.refreshError !== undefined || status.error !== undefined) return 'pedometer.fetchError';
  if (isAllowed === undefined) return 'pedometer.permissionChecking';
  if (!isAllowed) return 'pedometer.permissionDenied';
  if (source === 'native') return steps > 0 ? 'pedometer.connectedHint' : 'pedometer.noDataHint';
  return source === 'sensor' ? 'app.steps.sensorHint' : 'app.steps.walksHint';
}

/** Today's steps against the daily goal. */
export default function Pedometre() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const pedometer = useSteps();
  const { status, steps } = pedometer;
  if (!status.data) return <PendingState page of={status} />;

  const left = PEDOMETER_DAILY_GOAL - steps;
  const startWalk = () =>
    navigation.navigate('YurumeyeBasla', {
      hedefKalori: 300,
      kilo: status.user?.kilo || 70,
      gida: t('walk.defaultGoal'),
    });
  return (
    <ScreenBody eyebrow={t('pedometer.eyebrow')} title={t('pedometer.title')} subtitle={t('pedometer.subtitle')}>
      <HeroCard
        eyebrow={t('pedometer.todaySteps')}
        aside={<RefreshButton of={status} />}
        picture={<Icon path={mdiShoePrint} size={34} className={css.blue} />}
        figure={formatNumber(steps || null)}
        text={t('pedometer.stepsUnit')}
      >
        <p>{t('pedometer.updatedAt', { time: formatTime(pedometer.updatedAt) })}</p>
      </HeroCard>
      <SectionCard
        title={t('pedometer.dailyGoal')}
        aside={<Badge>{`${formatNumber(PEDOMETER_DAILY_GOAL)} ${t('pedometer.stepsUnit')}`}</Badge>}
      >
        <ProgressBar
          share={steps / PEDOMETER_DAILY_GOAL}
          least={0.03}
          size="thick"
          color={left > 0 ? undefined : 'var(--success)'}
          label={t('pedometer.dailyGoal')}
        />
        <p className={css.text}>
          {left > 0 ? t('pedometer.goalContinue', { replace: { count: formatNumber(left) } }) : t('pedometer.goalDone')}
        </p>
      </SectionCard>
      <RaisedButton icon={mdiWalk} onClick={startWalk}>
        {t('pedometer.startWalk')}
      </RaisedButton>
      <StatusLine tone={pedometer.isAllowed === false ? 'warning' : 'info'}>{t(hintKeyOf(pedometer))}</StatusLine>
    </ScreenBody>
  );
}
