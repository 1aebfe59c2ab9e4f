import { useFocusEffect } from '@react-navigation/core';
import { useCallback, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getUtcDayKey } from '../../core/day/businessDay.ts';
import {
  getLocalRaceDay,
  refreshLeaderboard,
  saveRaceGlass,
  saveRaceRound,
  WATER_RACE_DAYS,
} from '../../core/records/habits/waterRace.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { isLockTime, ROUND_SECONDS } from './raceRules.ts';
import { rewardTopFive } from './raceService.ts';

const TICK_MS = 250;
const REWARD_RETRY_MS = 5000;

interface Round {
  userId: string;
  /** The day on which it began, and for which it counts. */
  dayKey: string;
  endsAt: number;
  glasses: number;
  state: 'running' | 'saving' | 'saved' | 'notSaved';
}

/** The time, renewed while the screen is shown. */
function useClock(onTick: (now: number) => void): number {
  const [now, setNow] = useState(Date.now);
  const listener = useRef(onTick);
  listener.current = onTick;
  useFocusEffect(
    useCallback(() => {
      const tick = () => {
        setNow(Date.now());
        listener.current(Date.now());
      };
      tick();
      const timer = setInterval(tick, TICK_MS);
      return () => clearInterval(timer);
    }, []),
  );
  return now;
}

export function useWaterRace() {
  const { t } = useTranslation();
  // In a ref as well: taps and ticks can come faster than renders.
  const latest = useRef<Round>(undefined);
  const [round, showRound] = useState<Round>();
  const setRound = (next: Round | undefined) => {
    latest.current = next;
    showRound(next);
  };
  const [reward, setReward] = useState<{ userId: string; dayKey: string; points: number }>();
  const nextRewardAt = useRef(0);

  const now = useClock((time) => {
    const current = latest.current;
    if (current?.state === 'running' && isOver(current, time)) void finishRound(current);
    else if (isLockTime(time) && current?.state !== 'saving' && time >= nextRewardAt.current) void settleReward(time);
  });
  const dayKey = getUtcDayKey(now);
  const status = useScreenData({
    scope: dayKey,
    read: ({ id }) => getLocalRaceDay(id, dayKey),
    refresh: ({ id }) => refreshLeaderboard(id, dayKey),
    watch: [WATER_RACE_DAYS],
  });
  const userId = status.user?.id;
  const isCurrent = (one?: { userId: string; dayKey: string }) => one?.userId === userId && one?.dayKey === dayKey;

  // A round that is left is neither counted nor sent. Its glasses stay in the day's figures.
  // biome-ignore lint/correctness/useExhaustiveDependencies: setRound only writes a ref and a state
  useFocusEffect(useCallback(() => () => setRound(undefined), []));

  async function finishRound(ended: Round) {
    const saving: Round = { ...ended, state: 'saving' };
    setRound(saving);
    const saved = await logErrors('[Race] round not saved:', saveRaceRound(ended.userId, ended.dayKey, ended.glasses));
    if (latest.current === saving) setRound({ ...ended, state: saved ? 'saved' : 'notSaved' });
    await status.reload();
  }

  async function settleReward(time: number) {
    if (!userId || isCurrent(reward)) return;
    nextRewardAt.current = time + REWARD_RETRY_MS;
    const day = getUtcDayKey(time);
    const points = await logErrors('[Race] reward not settled:', rewardTopFive(userId, day));
    if (points == null) return;
    setReward({ userId, dayKey: day, points });
    await status.reload();
  }

  const handleStartRound = () => {
    const time = Date.now();
    if (!userId || isLockTime(time)) return;
    const current = latest.current;
    if (current?.state === 'running' && isOver(current, time)) void finishRound(current);
    setRound({ userId, dayKey: getUtcDayKey(time), endsAt: time + ROUND_SECONDS * 1000, glasses: 0, state: 'running' });
  };

  const handleDrink = () => {
    const current = latest.current;
    if (current?.state !== 'running' || isOver(current, Date.now())) return;
    const glasses = current.glasses + 1;
    setRound({ ...current, glasses });
    saveRaceGlass(current.userId, current.dayKey, glasses).catch((error) => {
      console.warn('[Race] glass not saved:', error);
      phone.toasts.show(t('app.vitals.notSaved'), 'short');
    });
  };

  const shown = isCurrent(round) ? round : undefined;
  const left = shown?.state === 'running' ? Math.ceil((shown.endsAt - now) / 1000) : shown ? 0 : ROUND_SECONDS;
  return {
    status,
    dayKey,
    isLocked: isLockTime(now),
    roundState: shown?.state,
    roundGlasses: shown?.glasses ?? 0,
    secondsLeft: Math.min(ROUND_SECONDS, Math.max(0, left)),
    rewardPoints: isCurrent(reward) ? reward?.points : undefined,
    handleStartRound,
    handleDrink,
  };
}

/** The lock and the end of the UTC day cut a round short. It is saved all the same. */
const isOver = (round: Round, time: number) =>
  time >= round.endsAt || isLockTime(time) || getUtcDayKey(time) !== round.dayKey;

export type WaterRace = ReturnType<typeof useWaterRace>;
