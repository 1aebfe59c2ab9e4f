/** Stand-ins for unit tests. Put one on the phone before the code under test runs: `phone.speech = fakeSpeech()`. */
import type { MedicationVoiceAlarm, Motion, Notice, Notifications, Speech, Store } from './contract.ts';
import { memoryStore } from './memoryStore.ts';

export { memoryStore };

/** What a write on a full phone rejects with. */
export const phoneIsFull = () => new DOMException('The phone is full.', 'QuotaExceededError');

/** A store whose reads and writes fail whenever `fault` answers an error. `keys()` reads no single key. */
export function faultyStore(
  fault: (operation: 'read' | 'write', keys: string[]) => Error | undefined,
  texts?: Map<string, string>,
): Store {
  const store = memoryStore(texts);
  const meet = (operation: 'read' | 'write', keys: string[]) => {
    const error = fault(operation, keys);
    if (error) throw error;
  };
  const faulty: Store = {
    ...store,
    async keys() {
      meet('read', []);
      return store.keys();
    },
    async getMany(keys) {
      meet('read', keys);
      return store.getMany(keys);
    },
    async setMany(entries) {
      const keys = entries.map(([key]) => key);
      meet('write', keys);
      return store.setMany(entries);
    },
    async removeMany(keys) {
      meet('write', keys);
      return store.removeMany(keys);
    },
    get: async (key) => (await faulty.getMany([key]))[0] ?? null,
    set: (key, value) => faulty.setMany([[key, value]]),
    remove: (key) => faulty.removeMany([key]),
  };
  return faulty;
}

type SpeechEvent = Parameters<Speech['on']>[0];

/** Says nothing by itself: `end()` ends the last utterance, `end('error')` otherwise than well. */
export function fakeSpeech(voices: Awaited<ReturnType<Speech['voices']>> = []) {
  const listeners: [SpeechEvent, (utteranceId: number) => void][] = [];
  const said: string[] = [];
  const tell = (event: SpeechEvent, id: number) => {
    for (const [wanted, listener] of [...listeners]) if (wanted === event) listener(id);
  };
  let speaking = 0;
  const end = (event: SpeechEvent = 'finish', id = speaking) => {
    if (id === speaking) speaking = 0;
    if (id) tell(event, id);
  };
  const speech: Speech = {
    async ready() {},
    async setDucking() {},
    async setDefaultLanguage() {},
    async setDefaultRate() {},
    async setDefaultVoice() {},
    voices: async () => voices,
    async speak(text) {
      speaking = said.push(text);
      tell('start', speaking);
      return speaking;
    },
    stop: async () => end('cancel'),
    on(event, listener) {
      const entry: (typeof listeners)[number] = [event, listener];
      listeners.push(entry);
      return { remove: () => void listeners.splice(listeners.indexOf(entry), 1) };
    },
  };
  return Object.assign(speech, { said, end });
}

/** `fall(id)` lets a scheduled notice fall due, `open(userInfo)` is a tap on a shown one. */
export function fakeNotifications() {
  const shown: Notice[] = [];
  const scheduled = new Map<string, Notice & { id: string; at: number }>();
  let open = (_userInfo: Record<string, string>) => {};
  let compose: (id: string) => Promise<string | null> = async () => null;
  const notifications: Notifications = {
    async createChannel() {},
    show: async (notice) => void shown.push(notice),
    schedule: async (notice) => void scheduled.set(notice.id, notice),
    cancelScheduled: async (id) => void scheduled.delete(id),
    setHandler(handler) {
      open = (userInfo) => handler({ data: userInfo, userInfo });
    },
    setComposer(write) {
      compose = write;
    },
  };
  const fall = async (id: string) => {
    const notice = scheduled.get(id);
    if (!notice) throw new Error(`${id} is not scheduled.`);
    scheduled.delete(id);
    shown.push({ ...notice, message: (await compose(id)) ?? notice.message });
    open(notice.userInfo ?? {});
  };
  return Object.assign(notifications, {
    shown,
    scheduled,
    fall,
    open: (userInfo: Record<string, string>) => open(userInfo),
  });
}

interface PlannedAlarm {
  message: string;
  at: number;
  title?: string;
  channelId?: string;
}

export function fakeAlarms() {
  const planned = new Map<string, PlannedAlarm>();
  const alarms: MedicationVoiceAlarm = {
    scheduleWithNotification: async (id, message, at, title, channelId) =>
      planned.set(id, { message, at, title, channelId }),
    schedule: async (id, message, at) => planned.set(id, { message, at }),
    cancel: async (id) => planned.delete(id),
    async reconcile() {},
  };
  return Object.assign(alarms, { planned });
}

/** `move('accelerometer', { x, y, z })` gives every subscriber of that sensor a sample. */
export function fakeMotion() {
  type Subscriber = { sensor: string; intervalMs: number; onSample: Parameters<Motion['subscribe']>[2] };
  const subscribers = new Set<Subscriber>();
  const motion: Motion = {
    subscribe(sensor, intervalMs, onSample) {
      const subscriber = { sensor, intervalMs, onSample };
      subscribers.add(subscriber);
      return { remove: () => void subscribers.delete(subscriber) };
    },
  };
  const move = (sensor: 'accelerometer' | 'gyroscope', sample: { x: number; y: number; z: number }) => {
    for (const subscriber of [...subscribers]) if (subscriber.sensor === sensor) subscriber.onSample(sample);
  };
  return Object.assign(motion, { subscribers, move });
}
