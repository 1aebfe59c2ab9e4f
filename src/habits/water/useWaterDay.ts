import { startTransition, useCallback, useOptimistic, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { playGameSound } from '../../device/gameSound.ts';
import type { WaterReminderSettings } from '../../device/reminders/waterReminders.ts';
import { phone } from '../../phone/index.ts';
import { useOnShown } from '../../ui/hooks/useOnShown.ts';
import { useTilt } from './useTilt.ts';
import {
  openWaterDay,
  saveReminder,
  saveTarget,
  saveWaterCount,
  shareWaterCount,
  type WaterDay,
} from './waterService.ts';

const CONFETTI_MS = 2200;
const CONGRATULATIONS_AFTER_MS = 450;

/** The day's glasses, their target and the reminders: what the screen shows, and what a tap does. */
export function useWaterDay() {
  const { t } = useTranslation();
  const [day, setDay] = useState<WaterDay | null>(null);
  // A tap counts in the figures at once. Its glass is poured once the phone has stored it, which so waits for no drawing.
  const [waterCount, countOnScreen] = useOptimistic(day?.waterCount ?? 0, (count, by: number) =>
    Math.max(0, count + by),
  );
  const [pours, setPours] = useState<number[]>([]);
  const [isCelebrating, setCelebrating] = useState(false);
  const congratulation = useRef<ReturnType<typeof setTimeout>>(undefined);

  const take = useCallback(
    (news: Partial<WaterDay>) => startTransition(() => setDay((before) => before && { ...before, ...news })),
    [],
  );

  const load = useCallback(
    async (isShown: () => boolean) => {
      const known = await openWaterDay();
      if (!isShown()) return;
      startTransition(() => setDay(known));
      const waterCount = await shareWaterCount(known.userId);
      if (isShown()) take({ waterCount });
    },
    [take],
  );
  useOnShown(load, 'Su animasyon durumu yuklenemedi:');

  /** Once no further glass follows at once: the dialog would swallow its tap. */
  const congratulate = () => {
    clearTimeout(congratulation.current);
    congratulation.current = setTimeout(() => {
      congratulation.current = undefined;
      phone.dialogs.alert(t('waterAnim.congratsTitle'), t('waterAnim.congratsBody'));
    }, CONGRATULATIONS_AFTER_MS);
  };

  const celebrateGoal = () => {
    setCelebrating(true);
    setTimeout(() => setCelebrating(false), CONFETTI_MS);
    phone.toasts.show(t('waterAnim.goalCompletedToast'), 'short');
    congratulate();
  };

  /** Glasses above the target go into the last one. */
  const pour = (count: number, targetGlasses: number) => {
    const glass = Math.min(count, targetGlasses) - 1;
    startTransition(() => setPours((before) => Object.assign([...before], { [glass]: (before[glass] ?? 0) + 1 })));
    void playGameSound('water');
    if (count === targetGlasses) celebrateGoal();
  };

  const changeCount = (by: 1 | -1) => {
    if (!day) return;
    const { userId, targetGlasses } = day;
    startTransition(async () => {
      countOnScreen(by);
      try {
        const saved = await saveWaterCount(userId, by, targetGlasses);
        take({ waterCount: saved });
        if (by > 0) pour(saved, targetGlasses);
      } catch (error) {
        console.warn('Su animasyon durumu kaydedilemedi:', error); // the count goes back
      }
    });
  };

  const addWaterGlass = () => {
    changeCount(1);
    if (congratulation.current) congratulate();
  };
  useTilt(() => {
    if (!day) return;
    addWaterGlass();
    phone.toasts.show(t('waterAnim.tiltAdded'), 'short');
  });

  // These two stay the same from glass to glass, so that a tap draws nothing but the glasses anew.
  const { userId, targetGlasses, reminder } = day ?? {};
  const handleTargetCupSelect = useCallback(
    (glasses: number) => {
      if (!userId) return;
      take({ targetGlasses: glasses });
      saveTarget(userId, glasses).catch((error) => {
        console.warn('Su animasyon durumu kaydedilemedi:', error);
        take({ targetGlasses });
      });
    },
    [userId, targetGlasses, take],
  );
  const handleReminderSelect = useCallback(
    async (changes: Partial<WaterReminderSettings>) => {
      if (!reminder) return;
      take({ reminder: { ...reminder, ...changes } });
      take({ reminder: await saveReminder(changes) });
    },
    [reminder, take],
  );

  return {
    day,
    /** With the taps that are still being stored. */
    waterCount,
    /** How many times each glass was filled while the screen was open, so that each time can be seen. */
    pours,
    isCelebrating,
    bardakEkle: addWaterGlass,
    bardakAzalt: () => changeCount(-1),
    handleTargetCupSelect,
    handleReminderSelect,
  };
}
