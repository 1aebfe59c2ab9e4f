import type { Vibrator } from '../contract.ts';

export const vibrator: Vibrator = {
  vibrate(pattern) {
    if (typeof pattern === 'number') navigator.vibrate(pattern);
    else if (pattern[0] === 0) navigator.vibrate(pattern.slice(1));
    else navigator.vibrate([0, ...pattern]); // the browser begins with a vibration, this list with a pause
  },
};
