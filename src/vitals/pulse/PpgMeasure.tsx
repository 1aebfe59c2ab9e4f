import { mdiHeartPulse } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { ProgressBar } from '../../ui/charts/ProgressBar.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { MeasureSteps } from '../MeasureSteps.tsx';
import { PulseFigure } from '../PulseFigure.tsx';
import css from '../vitals.module.css';
import { type PulseState, usePulseMeasurement } from './usePulseMeasurement.ts';

type Status = [key: string, tone: 'info' | 'success' | 'warning' | 'danger'];

const STATUS = {
  ready: ['heartWatch.phoneMeasureReadyHint', 'info'],
  warmingUp: ['heartWatch.phoneMeasureWarmupHint', 'info'],
  good: ['heartWatch.phoneMeasureKeepStillHint', 'info'],
  poor: ['heartWatch.phoneMeasureCoverHint', 'warning'],
  weakSignal: ['heartWatch.phoneMeasureWeakSignal', 'warning'],
  failed: ['heartWatch.phoneMeasureFailed', 'warning'],
  unavailable: ['heartWatch.phoneMeasureCameraUnavailable', 'danger'],
  saving: ['profileScreen.saving', 'info'],
  saved: ['heartWatch.phoneMeasureSavedHint', 'success'],
  notSaved: ['heartWatch.phoneMeasureSaveFailedHint', 'danger'],
} satisfies Record<string, Status>;

function statusOf({ isMeasuring, progress, outcome, isSaved }: PulseState): Status {
  if (isMeasuring) return STATUS[progress?.contact ?? 'warmingUp'];
  if (!outcome || outcome.kind === 'cancelled') return STATUS.ready;
  if (outcome.kind !== 'measured') return STATUS[outcome.kind];
  if (isSaved === undefined) return STATUS.saving;
  return isSaved ? STATUS.saved : STATUS.notSaved;
}

/** After so many runs without a pulse the heart may beat unevenly, which the camera cannot tell from noise. */
const RUNS_BEFORE_ADVICE = 2;

/** Measures the pulse with a finger on the camera. The result shows where the user is looking, above the button. */
export default function PpgMeasure() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const pulse = usePulseMeasurement();
  const { isMeasuring = false, progress, outcome, failedRuns = 0 } = pulse;
  const result = outcome?.kind === 'measured' ? outcome : undefined;
  const [statusKey, tone] = statusOf(pulse);
  const collected = t('heartWatch.phoneMeasureProgressLabel', { count: progress?.sampleCount ?? 0 });
  return (
    <ScreenBody
      eyebrow={t('heartWatch.phoneMeasureEyebrow')}
      title={t('heartWatch.phoneMeasureScreenTitle')}
      subtitle={t('heartWatch.phoneMeasureScreenSubtitle')}
    >
      <SectionCard title={result ? t('heartWatch.currentHeartRate') : t('heartWatch.phoneMeasureLensHint')}>
        <PulseFigure bpm={result?.bpm} isBeating={isMeasuring && progress?.contact === 'good'} />
        {result && (
          <p className={css.text} role="status">
            {t('heartWatch.phoneMeasureResult', { bpm: result.bpm, confidence: Math.round(result.confidence * 100) })}
          </p>
        )}
        <div className={css.lines}>
          <ProgressBar
            share={progress?.share ?? 0}
            label={t('heartWatch.phoneMeasureMeasuring')}
            color="var(--heart)"
          />
          <p className={css.note}>{collected}</p>
        </div>
        <StatusLine tone={tone}>{t(statusKey)}</StatusLine>
        {outcome?.kind === 'failed' && <p className={css.text}>{t('app.pulse.holdFinger')}</p>}
        {outcome?.kind === 'failed' && failedRuns >= RUNS_BEFORE_ADVICE && (
          <StatusLine tone="danger">{t('app.pulse.countAtWrist')}</StatusLine>
        )}
        {!result && progress?.warning && <StatusLine tone="warning">{progress.warning}</StatusLine>}
        <RaisedButton
          icon={mdiHeartPulse}
          busy={isMeasuring}
          busyLabel={t('heartWatch.phoneMeasureMeasuring')}
          onClick={pulse.startMeasurement}
        >
          {t('heartWatch.phoneMeasureStart')}
        </RaisedButton>
        <p className={css.note}>{t('app.pulse.atRest')}</p>
      </SectionCard>
      <SectionCard title={t('heartWatch.phoneMeasureFlowTitle')} hint={t('heartWatch.phoneMeasurePreviewBody')}>
        <MeasureSteps />
      </SectionCard>
      <RaisedButton look="soft" tone="light" onClick={() => navigation.goBack()}>
        {t('heartWatch.goBack')}
      </RaisedButton>
    </ScreenBody>
  );
}
