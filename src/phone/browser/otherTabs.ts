import type { OtherTabs } from '../contract.ts';
import { listen } from './listen.ts';

let opened: BroadcastChannel | undefined;

function channel(): BroadcastChannel {
  opened ??= new BroadcastChannel('velmora-tabs');
  return opened;
}

export const otherTabs: OtherTabs = {
  tell: () => channel().postMessage(null),
  onTold: (listener) => listen(channel(), ['message'], listener),
};
