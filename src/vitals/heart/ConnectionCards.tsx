/*
 * Draws the setup steps, an access request and a table of diagnostics from the `sources` it is
 * given; it asks no health source itself. Both buttons call the same `onPrepare` and turn busy
 * together through `isPreparing`. While `sources` is undefined, the table shows waiting or unknown
 * values instead of failures.
 */
import { useTranslation } from 'react-i18next';
import { phone } from '../../phone/index.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { StepList } from '../../ui/layout/StepList.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import css from '../vitals.module.css';
import type { HeartSources } from './heartService.ts';

/**
 * Undefined means not known yet and gives 'warning', so that a check without an answer does not
 * look like a failed one.
 */
const getDiagnosticTone = (state?: boolean) => (state === undefined ? 'warning' : state ? 'success' : 'danger');

interface ConnectionCardsProps {
  sources?: HeartSources;
  isPreparing: boolean;
  onPrepare: () => void;
}

/** How a watch's readings get here, and where that road is blocked. */
export function ConnectionCards({ sources, isPreparing, onPrepare }: ConnectionCardsProps) {
  const { t } = useTranslation();
  const isPresent = sources?.hasHealthConnect;
  // Without a health store `sources.hasAccess` speaks of the device permissions, which do not
  // belong in the store's row. So `hasHealthConnect` false with `hasAccess` true gives undefined
  // here, and the row shows waiting.
  const hasAccess = isPresent ? sources.hasAccess : undefined;
  // The order of the three texts matters: for true, for false, for undefined. As all are strings,
  // a swap would still compile.
  const row = (label: string, state: boolean | undefined, [yes, no, unset]: [string, string, string]) => (
    <ValueRow label={label} tone={getDiagnosticTone(state)} value={state === undefined ? unset : state ? yes : no} />
  );
  const [missing, waiting] = [t('heartWatch.statusMissing'), t('heartWatch.statusWaiting')];
  // Stays below `useTranslation`, as React needs the same hooks in the same order on each render.
  if (!phone.VelmoraHealthConnect) return null;
  return (
    <>
      <SectionCard title={t('heartWatch.watchConnectionTitle')}>
        <p className={css.text}>{t('heartWatch.watchConnectionBody')}</p>
        <StepList steps={[t('heartWatch.stepOne'), t('heartWatch.stepTwo'), t('heartWatch.stepThree')]} />
        <RaisedButton look="soft" tone="light" busy={isPreparing} onClick={onPrepare}>
          {t('heartWatch.prepareConnection')}
        </RaisedButton>
      </SectionCard>
      {isPresent && (
        <SectionCard title={t('heartWatch.healthConnectAccessTitle')} hint={t('heartWatch.healthConnectAccessBody')}>
          <RaisedButton busy={isPreparing} onClick={onPrepare}>
            {t('heartWatch.requestHealthConnectPermission')}
          </RaisedButton>
        </SectionCard>
      )}
      <SectionCard title={t('heartWatch.diagnosticsTitle')}>
        <ValueRows>
          {row(t('heartWatch.healthConnectInstalled'), isPresent, [t('heartWatch.statusOk'), missing, waiting])}
          {row(t('heartWatch.velmoraPermission'), hasAccess, [t('heartWatch.statusGranted'), missing, waiting])}
          {row(t('heartWatch.lastHeartRateRecord'), sources?.hasRecord, [
            t('heartWatch.statusFound'),
            t('heartWatch.statusNotFound'),
            t('heartWatch.statusUnknown'),
          ])}
        </ValueRows>
        {sources?.hasRecord === false && <StatusLine tone="warning">{t('heartWatch.samsungShareHint')}</StatusLine>}
      </SectionCard>
    </>
  );
}
