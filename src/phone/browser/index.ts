import type { Phone } from '../contract.ts';
import { appConstants } from './appConfig.ts';
import { appState } from './appState.ts';
import { backKey } from './backKey.ts';
import { device } from './device.ts';
import { dialogs } from './dialogs.ts';
import { events } from './events.ts';
import { files } from './files.ts';
import { readKept } from './kept.ts';
import { links } from './links.ts';
import { location } from './location.ts';
import { motion } from './motion.ts';
import { network } from './network.ts';
import { medicationVoiceAlarm, notifications } from './notifications.ts';
import { permissions } from './permissions.ts';
import { push } from './push.ts';
import { share } from './share.ts';
import { speech } from './speech.ts';
import { store } from './store.ts';
import { systemPages } from './systemPages.ts';
import { toasts } from './toasts.ts';
import { vibrator } from './vibrator.ts';
import { wakeLock } from './wakeLock.ts';

const isThere = (name: string, where: object = globalThis) => name in where;
const navigator = globalThis.navigator ?? {};

export const browserPhone: Phone = {
  os: 'android',
  apiLevel: 33,
  VelmoraAppConfig: appConstants,
  store,
  events,
  network,
  appState,
  device,
  permissions,
  systemPages,
  wakeLock,
  files,
  links,
  share,
  dialogs,
  toasts,
  backKey,
  motion: isThere('DeviceMotionEvent') && readKept('motion') !== 'none' ? motion : undefined,
  VelmoraLocation: isThere('geolocation', navigator) ? location : undefined,
  speech: isThere('speechSynthesis') ? speech : undefined,
  VelmoraGameSound: isThere('AudioContext')
    ? { play: async (name) => (await import('./sounds.ts')).play(name) }
    : undefined,
  vibrator: isThere('vibrate', navigator) ? vibrator : undefined,
  notifications: isThere('Notification') ? notifications : undefined,
  MedicationVoiceAlarm: isThere('Notification') ? medicationVoiceAlarm : undefined,
  push: isThere('PushManager') ? push : undefined,
};
