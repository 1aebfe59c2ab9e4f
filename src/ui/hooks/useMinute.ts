import { useEffect, useState } from 'react';
import { phone } from '../../phone/index.ts';

const MINUTE_MS = 60_000;

/** The time, renewed every minute and when the user comes back to the app. */
export function useMinute(): Date {
  const [now, setNow] = useState(() => new Date());
  useEffect(() => {
    const renew = () => setNow(new Date());
    const timer = setInterval(renew, MINUTE_MS);
    const returned = phone.appState.onChange(renew);
    return () => {
      clearInterval(timer);
      returned.remove();
    };
  }, []);
  return now;
}
