import type { Phone } from '../contract.ts';
import { appState } from './appState.ts';
import { events } from './events.ts';
import { network } from './network.ts';
import { store } from './store.ts';

export const browserPhone = { os: 'android', apiLevel: 33, store, events, network, appState } as Phone;
