/*
 * Runs a jump round from the sensors to the saved score. Starting first brings up the fall
 * detector and makes sure it delivers samples, then resets the counter, and an effect subscribes
 * to the motion sensors for as long as the round counts and the scene is in view. A fall, a sensor
 * error, a stop, a save or another screen ends the counting.
 */
import { useIsFocused } from '@react-navigation/core';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { formatNumber } from '../../core/i18n/format.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';
import {
  aktiviteBitti,
  aktiviteIcinOtomatikBaslat,
  baglan,
  type FallRecord,
  isWatching,
  kapat,
} from '../../safety/safety.ts';
import { logErrors } from '../../shared/async.ts';
import { useBusy } from '../../ui/hooks/useBusy.ts';
import { useIsInView } from '../shared/useFrameLoop.ts';
import { useGameState } from '../shared/useGameState.ts';
import { useResultSave } from '../shared/useResultSave.ts';
import { prepareFallProtection } from './fallProtection.ts';
import { handleAccelerometer, magnitude, newJumpCounter, SAMPLE_INTERVAL_MS } from './jumpRules.ts';
import { saveScore } from './jumpService.ts';

const LEAVE_AFTER_MS = 900;

/**
 * Must use the same name, jump, as the start call. Failures are logged, since no caller waits for
 * the release.
 */
const releaseDetector = () => void logErrors('[Jump] detector not released:', aktiviteBitti('jump'));

export function useJumpGame() {
  const navigation = useAppNavigation();
  const isFocused = useIsFocused();
  const isInView = useIsInView();
  const [counter, change] = useGameState(newJumpCounter);
  const [isCounting, setCounting] = useState(false);
  const [fall, setFall] = useState<FallRecord>();
  const starting = useBusy();
  // A ref rather than state, so that timers and promises which finish later see whether the screen
  // is shown now, not when they were created.
  const isShown = useRef(false);
  const leaving = useRef<ReturnType<typeof setTimeout>>(undefined);
  const leave = () => isShown.current && navigation.goBack();

  // The toast stays readable for 900 ms before the screen closes. The timer is kept so that a new
  // round or an unmount can cancel it.
  const saving = useResultSave(saveScore, ({ score }, jumps) => {
    const message = i18n.t('jump.scoreSaved', { count: formatNumber(jumps), score: formatNumber(score) });
    phone.toasts.show(message, 'short');
    leaving.current = setTimeout(leave, LEAVE_AFTER_MS);
  });

  function failSensor(error: unknown) {
    console.warn('Ziplama sensor hatasi', error);
    setCounting(false);
    releaseDetector();
    if (isShown.current) void phone.dialogs.alert(i18n.t('jump.sensorTitle'), i18n.t('jump.sensorFailed'));
  }

  async function startTracking() {
    // Without this, the pending exit of the last saved round could close the screen during the new
    // one.
    clearTimeout(leaving.current);
    let wasSwitchedOn: boolean;
    try {
      wasSwitchedOn = await aktiviteIcinOtomatikBaslat('jump');
      if (!(await isWatching())) throw new Error('No samples');
    } catch (error) {
      return failSensor(error);
    }
    // The user may have left during the awaits above, and a round must not begin behind another
    // screen.
    if (!isShown.current) return;
    saving.nextRound();
    change(newJumpCounter);
    setFall(undefined);
    setCounting(true);
    // Counting does not wait for a position or a permission.
    const told = prepareFallProtection(wasSwitchedOn).then(
      (text) => isShown.current && phone.toasts.show(text, 'long'),
    );
    void logErrors('[Jump] protection not prepared:', told);
  }

  // Lets the subscription below call the latest handler without depending on it, which would
  // resubscribe the sensors at each render.
  const onSensorError = useEffectEvent(failSensor);
  useEffect(() => {
    if (!isCounting || !isInView) return;
    // Losing the gyroscope is no failure: its value becomes undefined and jumps count by
    // acceleration alone. An error of the accelerometer ends the round.
    const gyroscope = phone.motion?.subscribe(
      'gyroscope',
      SAMPLE_INTERVAL_MS,
      (sample) => change((now) => ({ ...now, gyro: magnitude(sample) })),
      () => change((now) => ({ ...now, gyro: undefined })),
    );
    const accelerometer = phone.motion?.subscribe(
      'accelerometer',
      SAMPLE_INTERVAL_MS,
      (sample) => change((now) => handleAccelerometer(now, magnitude(sample), Date.now())),
      (error) => onSensorError(error),
    );
    const letScreenSleep = phone.wakeLock.hold();
    return () => {
      gyroscope?.remove();
      accelerometer?.remove();
      letScreenSleep();
    };
  }, [isCounting, isInView, change]);

  // The safety service opens the fall screen itself.
  useEffect(() => {
    const listener = baglan((record) => {
      setCounting(false);
      setFall(record);
    });
    return () => {
      kapat(listener);
      clearTimeout(leaving.current);
      releaseDetector();
    };
  }, []);

  // Another screen on top ends the round, but under the fall screen the detector stays on.
  useEffect(() => {
    // After a fall, the record is set and losing focus skips the release. Without a fall, losing
    // focus releases the detector.
    isShown.current = isFocused;
    if (!isFocused) setCounting(false);
    if (!isFocused && !fall) releaseDetector();
    return () => {
      isShown.current = false;
    };
  }, [isFocused, fall]);

  return {
    counter,
    isCounting,
    fall,
    saving,
    isStarting: starting.isBusy,
    start: () => starting.run(startTracking),
    stopTracking: () => setCounting(false),
    // Counting stops first, so no further jump is added to a count that is already being saved.
    save() {
      setCounting(false);
      return saving.save(counter.count);
    },
  };
}
