import { startTransition, useCallback, useOptimistic, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { playGameSound } from '../../device/gameSound.ts';
import type { WaterReminderSettings } from '../../device/reminders/waterReminders.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { useTilt } from './useTilt.ts';
import {
  readWaterDay,
  refreshWaterDay,
  saveReminder,
  saveTarget,
  saveWaterCount,
  type WaterDay,
} from './waterService.ts';

const CONFETTI_MS = 2200;
const CONGRATULATIONS_AFTER_MS = 450;

/** The day's glasses, their target and the reminders: what the screen shows, and what a tap does. */
export function useWaterDay() {
  const { t } = useTranslation();
  const status = useScreenData({ read: ({ id }) => readWaterDay(id), refresh: ({ id }) => refreshWaterDay(id) });
  const { reread } = status;
  const [day, showChange] = useOptimistic(
    status.data,
    (before, change: Partial<WaterDay>) => before && { ...before, ...change },
  );
  // A tap counts in the figures at once. Its glass is poured once the phone has stored it, so the write never waits for a render.
  const [waterCount, countOnScreen] = useOptimistic(day?.waterCount ?? 0, (count, by: number) =>
    Math.max(0, count + by),
  );
  const [pours, setPours] = useState<number[]>([]);
  const [isCelebrating, setCelebrating] = useState(false);
  const congratulation = useRef<ReturnType<typeof setTimeout>>(undefined);

  /** Once no further glass follows at once: the dialog would swallow its tap. */
  const congratulate = () => {
    clearTimeout(congratulation.current);
    congratulation.current = setTimeout(() => {
      congratulation.current = undefined;
      void phone.dialogs.alert(t('waterAnim.congratsTitle'), t('waterAnim.congratsBody'));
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
        await reread();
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

  // These two stay the same from glass to glass, so that a tap re-renders only the glasses.
  const userId = day?.userId;
  const reminder = day?.reminder;
  const saveSetting = useCallback(
    (change: Partial<WaterDay>, save: () => Promise<unknown>) =>
      startTransition(async () => {
        showChange(change);
        await logErrors('Su animasyon durumu kaydedilemedi:', save()); // the setting then goes back
        await reread();
      }),
    [showChange, reread],
  );
  const handleTargetCupSelect = useCallback(
    (targetGlasses: number) => userId && saveSetting({ targetGlasses }, () => saveTarget(userId, targetGlasses)),
    [userId, saveSetting],
  );
  const handleReminderSelect = useCallback(
    (changes: Partial<WaterReminderSettings>) =>
      reminder && saveSetting({ reminder: { ...reminder, ...changes } }, () => saveReminder(changes)),
    [reminder, saveSetting],
  );

  return {
    day,
    status,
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
