import { phone, type Subscription } from '../../phone/index.ts';
import type { DayKey } from '../../shared/days.ts';
import { getBusinessDayKey, getNextBusinessBoundary } from './businessDay.ts';

export const DAY_CHANGE_EVENT = 've_day_change';
declare module '../../phone/contract.ts' {
  interface AppEvents {
    ve_day_change: DayKey;
  }
}

/** Looks at the clock at least this often: a sleeping phone or a changed clock moves midnight under a long timer. */
const LONGEST_WAIT_MS = 15 * 60_000;

let today = getBusinessDayKey();

function checkDay() {
  const now = getBusinessDayKey();
  if (now === today) return;
  today = now;
  phone.events.emit(DAY_CHANGE_EVENT, now);
}

/** Watches for midnight while the app runs, and on each return to it. Started once, by the app root. */
export function watchDayChange(): Subscription {
  let timer: ReturnType<typeof setTimeout>;
  const wait = () => {
    const untilMidnight = getNextBusinessBoundary().getTime() - Date.now();
    timer = setTimeout(
      () => {
        checkDay();
        wait();
      },
      Math.min(untilMidnight + 50, LONGEST_WAIT_MS),
    );
  };
  wait();
  const returned = phone.appState.onChange((state) => {
    if (state === 'active') checkDay();
  });
  return {
    remove() {
      clearTimeout(timer);
      returned.remove();
    },
  };
}

/** Tells that a new business day has begun, with its key. */
export const onDayChange = (listener: (dayKey: DayKey) => void) => phone.events.on(DAY_CHANGE_EVENT, listener);
