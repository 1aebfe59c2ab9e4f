import { useTranslation } from 'react-i18next';
import { formatDateTime, formatNumber, joined } from '../../core/i18n/format.ts';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import type { FallRecord } from '../detection/fallRecord.ts';
import { describeFall } from '../emergency/message.ts';
import type { LastCallSummary } from './lastCallSummary.ts';

export function LastFallCard({ fall }: { fall: FallRecord | null }) {
  const { t } = useTranslation();
  const line = (key: string, value: string) => t(key).replace('{value}', value);
  return (
    <SectionCard
      title={t('fallDetection.lastRecordLabel')}
      hint={fall ? formatDateTime(fall.zaman) : t('fallDetection.noData')}
    >
      {fall && (
        <div>
          <p>{line('fallDetection.descriptionLabel', describeFall(fall.aciklama))}</p>
          <p>{line('fallDetection.accelerationLabel', joined(`${formatNumber(fall.ivme, 1)} m/s²`))}</p>
        </div>
      )}
    </SectionCard>
  );
}

export function LastCallCard({ summary }: { summary: LastCallSummary }) {
  const { t } = useTranslation();
  const title = t('fallDetection.lastCallLabel');
  if (!summary) return <SectionCard title={title} hint={t('fallDetection.noEmergencyCall')} />;
  const { phone, at, smsKey, callKey, answeredBy, outcomeKey, trigger } = summary;
  return (
    <SectionCard title={title} hint={at && formatDateTime(at)}>
      {outcomeKey && <StatusLine tone={answeredBy ? 'success' : 'warning'}>{t(outcomeKey)}</StatusLine>}
      <ValueRows>
        <ValueRow label={t('emergencyContacts.phoneLabel')} value={<bdi dir="ltr">{phone}</bdi>} />
        {smsKey && <ValueRow label={t('app.safety.summary.message')} value={t(smsKey)} />}
        {callKey && <ValueRow label={t('app.safety.summary.call')} value={t(callKey)} />}
        {answeredBy && <ValueRow label={t('app.safety.summary.answer')} value={<bdi dir="ltr">{answeredBy}</bdi>} />}
        {trigger && <ValueRow label={t('app.safety.summary.trigger')} value={describeFall(trigger)} />}
      </ValueRows>
    </SectionCard>
  );
}
