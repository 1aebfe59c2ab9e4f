import type { OtherTabs } from '../contract.ts';
import { listen } from './listen.ts';

const channel = new BroadcastChannel('velmora-tabs');

export const otherTabs: OtherTabs = {
  tell: () => channel.postMessage(null),
  onTold: (listener) => listen(channel, ['message'], listener),
};
