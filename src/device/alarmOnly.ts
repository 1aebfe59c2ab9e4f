/** True while a fall alarm needs the user: nothing else may speak or play a sound over it, except a due medicine. */
let isOn = false;

export const isAlarmOn = () => isOn;

export function setAlarmOn(on: boolean): void {
  isOn = on;
}
