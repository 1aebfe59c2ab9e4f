import { useEffect, useState, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { phone } from '../../phone/index.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useIsInstalling } from '../../ui/hooks/useIsInstalling.ts';
import { allowNotices, watchNoticePermission } from '../noticePermission.ts';
import { alarmsWhileClosed } from '../push/alarmTimes.ts';
import css from './ReminderLimits.module.css';

const LIMITS = {
  ring: ['app.reminders.whileClosed'],
  later: ['app.reminders.later'],
  onceOnline: ['app.reminders.onceOnline'],
  silent: ['app.reminders.onlyWhileOpen'],
  needAccount: ['app.reminders.onlyWhileOpen', 'app.reminders.withAccount'],
};

/**
 * What keeps reminders from being seen or heard on this phone. Stands where they are turned on. `limit` is the text of one
 * that is no alarm.
 */
export function ReminderLimits({ limit }: { limit?: string }) {
  const { t } = useTranslation();
  const [canShow, setCanShow] = useState(true);
  useEffect(() => {
    const watching = watchNoticePermission(setCanShow);
    return () => watching.remove();
  }, []);
  const isInstalling = useIsInstalling();
  const whileClosed = useSyncExternalStore(alarmsWhileClosed.subscribe, alarmsWhileClosed.current);
  const limits = [...(limit ? [limit] : LIMITS[whileClosed]), ...(isInstalling ? ['app.offline.installing'] : [])];

  if (canShow) {
    return (
      phone.MedicationVoiceAlarm?.onlyWhileOpen && <p className={css.limit}>{limits.map((key) => t(key)).join(' ')}</p>
    );
  }
  return (
    <div className={css.blocked}>
      <p>{t('app.reminders.blocked')}</p>
      <RaisedButton small look="soft" tone="light" onClick={allowNotices}>
        {t('app.reminders.allow')}
      </RaisedButton>
    </div>
  );
}
