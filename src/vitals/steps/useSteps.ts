import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { refreshDailyStats } from '../../core/records/daily/dailyStats.ts';
import { getDailyWellnessSummaryStorageKey } from '../../core/records/daily/dailySummary.ts';
import { type DayCount, startDayStepCounter } from '../../device/health/dayStepCounter.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { connectStepSource, getStepSource, readSteps } from './stepService.ts';

const READ_EVERY_MS = 15_000;

export function useSteps() {
  const { t } = useTranslation();
  // Not part of the screen's data, which starts over at midnight: the sensor must run on.
  const [isAllowed, setAllowed] = useState<boolean>();
  const status = useScreenData({
    read: ({ id }) => readSteps(id),
    watch: [getDailyWellnessSummaryStorageKey],
    async refresh({ id }) {
      void logErrors('Pedometre verisi okunamadi:', refreshDailyStats(id)); // the user's other phones
      const isGranted = await connectStepSource();
      setAllowed(isGranted);
      if (isGranted) return;
      void phone.dialogs.alert(t('pedometer.errorTitle'), t('pedometer.permissionDenied'), [
        { text: t('common.cancel'), style: 'cancel' },
        { text: t('walk.openSettings'), onPress: () => void phone.systemPages.openAppSettings() },
      ]);
    },
  });
  const { data, user, reread } = status;
  const source = getStepSource();
  const [live, setLive] = useState<DayCount & { at: number }>();

  useEffect(() => {
    const timer = setInterval(reread, READ_EVERY_MS);
    return () => clearInterval(timer);
  }, [reread]);

  // Counts on while another screen covers this one.
  const userId = user?.id;
  useEffect(() => {
    if (!userId || !isAllowed || source !== 'sensor') return;
    const stop = startDayStepCounter(userId, (count) => setLive({ ...count, at: Date.now() }));
    return () => {
      stop();
      setLive(undefined);
    };
  }, [userId, isAllowed, source]);

  const ofToday = [data, live].flatMap((count) => (count?.dayKey === getBusinessDayKey() ? count : []));
  return {
    status,
    source,
    isAllowed,
    steps: Math.max(0, ...ofToday.map(({ steps }) => steps)),
    updatedAt: Math.max(data?.at ?? 0, live?.at ?? 0),
  };
}
