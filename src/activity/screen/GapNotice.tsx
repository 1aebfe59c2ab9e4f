import { useTranslation } from 'react-i18next';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { formatDuration } from '../burn/burnRates.ts';

/** Why the distance may be too short. */
export function GapNotice({ unseenMs }: { unseenMs: number }) {
  const { t } = useTranslation();
  if (unseenMs === 0) return null;
  return (
    <StatusLine tone="warning">{t('app.walk.gap', { duration: formatDuration(unseenMs / 60_000, t) })}</StatusLine>
  );
}
