import { useEffect, useState } from 'react';
import { phone } from '../../phone/index.ts';

const MINUTE_MS = 60_000;

/** The time, renewed as each minute begins and when the user comes back to the app. */
export function useMinute(): Date {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    const renew = () => setNow(new Date());
    const timer = setTimeout(renew, MINUTE_MS - (now.getTime() % MINUTE_MS));
    const returned = phone.appState.onChange(renew);
    return () => {
      clearTimeout(timer);
      returned.remove();
    };
  }, [now]);
  return now;
}
