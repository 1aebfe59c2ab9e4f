import { useFocusEffect } from '@react-navigation/core';
import { useCallback, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getCurrentUser } from '../../core/session/session.ts';
import { onUserChange } from '../../core/session/signOuts.ts';
import { phone } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import {
  hasCameraPermission,
  lacksCamera,
  type PulseOutcome,
  type PulseProgress,
  runMeasurement,
  saveMeasurement,
} from './pulseService.ts';

export interface PulseState {
  isMeasuring?: boolean;
  progress?: PulseProgress;
  outcome?: PulseOutcome;
  /** Undefined until the save has ended. */
  isSaved?: boolean;
  /** Runs in a row that found no pulse although the finger lay well. */
  failedRuns?: number;
}

const forgetRun = ({ failedRuns }: PulseState): PulseState => ({ failedRuns });

function countFailedRuns({ failedRuns = 0 }: PulseState, { kind }: PulseOutcome): number {
  if (kind === 'failed') return failedRuns + 1;
  return kind === 'measured' || kind === 'weakSignal' ? 0 : failedRuns;
}

/** One measurement at a time. It ends without a result when the screen is left or the app goes to the background. */
export function usePulseMeasurement() {
  const { t } = useTranslation();
  const [state, setState] = useState<PulseState>({});
  const run = useRef<AbortController>(undefined);

  const ensureCameraPermission = useCallback(async () => {
    if (await logErrors('[Pulse] no permission:', hasCameraPermission())) return true;
    void phone.dialogs.alert(t('heartWatch.phoneMeasurePermissionTitle'), t('heartWatch.phoneMeasurePermissionBody'), [
      { text: t('common.cancel'), style: 'cancel' },
      { text: t('walk.openSettings'), onPress: () => void phone.systemPages.openAppSettings() },
    ]);
    return false;
  }, [t]);

  useFocusEffect(
    useCallback(() => {
      const reset = () => {
        run.current?.abort();
        run.current = undefined;
        setState(forgetRun);
      };
      const listeners = [
        onUserChange(() => {
          reset();
          setState({});
        }),
        phone.appState.onChange((appState) => appState === 'background' && run.current && reset()),
      ];
      void ensureCameraPermission();
      void lacksCamera().then((isMissing) => isMissing && setState({ outcome: { kind: 'unavailable' } }));
      return () => {
        reset();
        for (const listener of listeners) listener.remove();
      };
    }, [ensureCameraPermission]),
  );

  const measure = async (signal: AbortSignal) => {
    const show = (change: PulseState) => signal.aborted || setState((before) => ({ ...before, ...change }));
    const user = await getCurrentUser();
    if (!(await ensureCameraPermission()) || signal.aborted) return;
    setState((before) => ({ ...forgetRun(before), isMeasuring: true }));
    const outcome = await runMeasurement(signal, (progress) => show({ progress }));
    if (signal.aborted) return;
    setState((before) => ({ ...before, outcome, isMeasuring: false, failedRuns: countFailedRuns(before, outcome) }));
    if (outcome.kind !== 'measured') return;
    const saving = saveMeasurement(user.id, outcome.bpm).then(() => true);
    show({ isSaved: (await logErrors('Telefonla olculen nabiz kaydedilemedi:', saving)) ?? false });
  };

  const startMeasurement = async () => {
    if (run.current) return;
    const own = new AbortController();
    run.current = own;
    await logErrors('[Pulse] not measured:', measure(own.signal));
    if (run.current === own) run.current = undefined;
  };

  return { ...state, startMeasurement };
}
