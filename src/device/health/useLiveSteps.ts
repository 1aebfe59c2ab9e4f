import { useEffect, useState } from 'react';
import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { onUserChange } from '../../core/session/signOuts.ts';
import { phone } from '../../phone/index.ts';
import type { DayKey } from '../../shared/days.ts';

/** Today's steps at the moment of one. */
export interface DayCount {
  dayKey: DayKey;
  steps: number;
  at: number;
}

declare module '../../phone/contract.ts' {
  interface AppEvents {
    /** Emitted after every step that the app counts itself. The stored figure follows a little later. */
    ve_day_steps: DayCount;
  }
}

/** Today's steps as the app is counting them; undefined until it has counted one. */
export function useLiveSteps(): DayCount | undefined {
  const [count, setCount] = useState<DayCount>();
  useEffect(() => {
    const listeners = [phone.events.on('ve_day_steps', setCount), onUserChange(() => setCount(undefined))];
    return () => {
      for (const listener of listeners) listener.remove();
    };
  }, []);
  return count?.dayKey === getBusinessDayKey() ? count : undefined;
}
