/*
 * Times the phone's store and the server when the button is pressed, and shows the figures of the
 * last run that finished. The press goes through the shared action hook, which supplies the busy
 * state and the outcome line. The measurement is kept in state of its own and drawn as one box for
 * the store and the totals, then one box per endpoint.
 */
import { mdiSpeedometer } from '@mdi/js';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { formatDateTime, formatNumber } from '../../core/i18n/format.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { Badge } from '../../ui/layout/Badge.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import css from '../lists.module.css';
import { OutcomeLine, useAction } from '../Outcome.tsx';
import { type EndpointProbe, runSpeedProbe, type SpeedProbeResult } from './speedProbe.ts';

export function SpeedCard() {
  const { t } = useTranslation();
  const [result, setResult] = useState<SpeedProbeResult>();
  const probe = useAction(t('adminDashboard.speed.status.failed'));

  const measure = () =>
    probe.run(async () => {
      // A run that throws clears the older figures, so they do not stand beside the failure
      // message. The error must be thrown on: otherwise `measured` would be undefined and reading
      // `remote` would fail instead.
      const measured = await runSpeedProbe().catch((error) => {
        setResult(undefined);
        throw error;
      });
      setResult(measured);
      // A failing endpoint does not throw but comes back with `ok` false. One failure among three
      // therefore gives the warning, and the figures are still shown.
      return measured.remote.every(({ ok }) => ok)
        ? { tone: 'success', text: t('adminDashboard.speed.status.success') }
        : { tone: 'warning', text: t('adminDashboard.speed.status.partial') };
    });

  return (
    <SectionCard
      title={t('adminDashboard.speed.title')}
      aside={<Badge tone="slate">{t('adminDashboard.speed.badge')}</Badge>}
      hint={t('adminDashboard.speed.hint')}
    >
      <RaisedButton
        look="soft"
        tone="light"
        icon={mdiSpeedometer}
        busy={probe.isBusy}
        busyLabel={t('adminDashboard.actions.wait')}
        onClick={measure}
      >
        {t('adminDashboard.speed.action')}
      </RaisedButton>
      <OutcomeLine of={probe.outcome} />
      {result && (
        <>
          <div className={css.box}>
            <p>{t('adminDashboard.speed.measuredAt', { date: formatDateTime(result.measuredAt) })}</p>
            <strong>{t('adminDashboard.speed.localLine', { ms: formatNumber(result.localDurationMs) })}</strong>
            <p>{t('app.admin.probe.local', result.localDetail)}</p>
            <strong>{t('adminDashboard.speed.remoteTotal', { ms: formatNumber(result.totalRemoteDurationMs) })}</strong>
          </div>
          {result.remote.map((endpoint) => (
            <Endpoint key={endpoint.label} {...endpoint} />
          ))}
        </>
      )}
    </SectionCard>
  );
}

function Endpoint({ label, ok, durationMs, status, length, problem }: EndpointProbe) {
  const { t } = useTranslation();
  // `problem` is empty when a failure had a blank body, and the unread text then takes its place.
  // A 503 without a body shows the status and that text; without an answer the status is undefined
  // and the filter drops it.
  const detail = ok ? t('app.admin.probe.length', { length: formatNumber(length) }) : problem;
  return (
    <div className={css.box}>
      <strong>{t(ok ? 'app.admin.probe.ok' : 'app.admin.probe.fail', { label, ms: formatNumber(durationMs) })}</strong>
      <p>{[status, detail || t('app.admin.probe.unread')].filter(Boolean).join(' • ')}</p>
    </div>
  );
}
