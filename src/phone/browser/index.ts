import type { Phone } from '../contract.ts';
import { appConstants } from './appConfig.ts';
import { appState } from './appState.ts';
import { backKey } from './backKey.ts';
import { device } from './device.ts';
import { dialogs } from './dialogs.ts';
import { events } from './events.ts';
import { files } from './files.ts';
import { links } from './links.ts';
import { network } from './network.ts';
import { permissions } from './permissions.ts';
import { share } from './share.ts';
import { store } from './store.ts';
import { systemPages } from './systemPages.ts';
import { toasts } from './toasts.ts';
import { wakeLock } from './wakeLock.ts';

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
};
