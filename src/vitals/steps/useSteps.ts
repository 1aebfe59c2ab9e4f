import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { refreshDailyStats } from '../../core/records/daily/dailyStats.ts';
import { getDailyWellnessSummaryStorageKey } from '../../core/records/daily/dailySummary.ts';
import { useLiveSteps } from '../../device/health/useLiveSteps.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { connectStepSource, getStepSource, readSteps } from './stepService.ts';

const READ_EVERY_MS = 15_000;

export function useSteps() {
  const { t } = useTranslation();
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
  const { data, reread } = status;
  const live = useLiveSteps();

  useEffect(() => {
    const timer = setInterval(reread, READ_EVERY_MS);
    return () => clearInterval(timer);
  }, [reread]);

  const stored = data?.dayKey === getBusinessDayKey() ? data.steps : 0;
  return {
    status,
    source: getStepSource(),
    isAllowed,
    steps: Math.max(stored, live?.steps ?? 0),
    updatedAt: Math.max(data?.at ?? 0, live?.at ?? 0),
  };
}
