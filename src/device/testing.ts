import { vi } from 'vitest';
import { type Notice, phone, type Speech } from '../phone/index.ts';

/**
 * Stands in for the phone's speech engine: each text takes a second, and the end of a text that was stopped is
 * reported late, as real engines do.
 */
export function aSpeechEngine({ isMute = false } = {}) {
  type SpeechEvent = Parameters<Speech['on']>[0];
  const listeners = new Map<SpeechEvent, Set<(id: number) => void>>();
  const tell = (event: SpeechEvent, id: number) => {
    for (const listener of [...(listeners.get(event) ?? [])]) listener(id);
  };
  let lastId = 0;
  let speaking: { id: number; ending?: ReturnType<typeof setTimeout> } | undefined;
  const engine = {
    /** Texts spoken to their end. */
    heard: [] as string[],
    /** Texts that began while another one was being spoken. */
    spokenOver: [] as string[],
    /** Texts handed over, whatever became of them. */
    begun: [] as string[],
    language: '',
  };
  const speech: Speech = {
    ready: async () => {},
    setDucking: async () => {},
    async setDefaultLanguage(tag) {
      if (!['en', 'nb', 'tr-TR'].includes(tag)) throw new Error(`no voice speaks ${tag}`);
      engine.language = tag;
    },
    setDefaultRate: async () => {},
    setDefaultVoice: async () => {},
    voices: async () => [],
    async speak(text) {
      lastId += 1;
      const id = lastId;
      engine.begun.push(text);
      if (speaking) engine.spokenOver.push(text);
      speaking = { id };
      if (isMute) return id;
      speaking.ending = setTimeout(() => {
        speaking = undefined;
        engine.heard.push(text);
        tell('finish', id);
      }, 1000);
      return id;
    },
    async stop() {
      const stopped = speaking;
      speaking = undefined;
      clearTimeout(stopped?.ending);
      if (stopped) setTimeout(() => tell('cancel', stopped.id), 100);
    },
    on(event, listener) {
      const all = listeners.get(event) ?? new Set();
      listeners.set(event, all.add(listener));
      return { remove: () => void all.delete(listener) };
    },
  };
  phone.speech = speech;
  return engine;
}

/** Stands in for the phone's notices: what was shown, and what is planned by id. */
export function aNoticeBoard() {
  const board = {
    shown: [] as Notice[],
    planned: new Map<string, { message: string; at: number }>(),
    isAllowed: true,
  };
  phone.permissions = { ...phone.permissions, check: async () => board.isAllowed };
  phone.notifications = {
    createChannel: async () => {},
    async show(notice) {
      if (board.isAllowed) board.shown.push(notice);
    },
    schedule: async ({ id, message, at }) => void board.planned.set(id, { message, at }),
    cancelScheduled: async (id) => void board.planned.delete(id),
    setHandler: () => {},
    setComposer: () => {},
  };
  phone.MedicationVoiceAlarm = {
    scheduleWithNotification: async (id, message, at) => board.planned.set(id, { message, at }),
    cancel: async (id) => board.planned.delete(id),
    reconcile: async () => {},
  };
  return board;
}

/**
 * In the browser: the phone's real alarms under a clock that only `pass` moves, and the texts of the notices shown.
 * End it with `vi.useRealTimers()` and `vi.unstubAllGlobals()`.
 */
export async function aRingingPhone(now: Date) {
  const realTimeout = setTimeout;
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'], now });
  const shown: string[] = [];
  class FakeNotification {
    static permission = 'granted';
    constructor(_title: string, { body }: { body: string }) {
      shown.push(body);
    }
  }
  vi.stubGlobal('Notification', FakeNotification);
  const pass = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    for (let i = 0; i < 10; i += 1) {
      await vi.advanceTimersByTimeAsync(0);
      await new Promise((resolve) => realTimeout(resolve, 15)); // the database knows no fake time
    }
  };
  const { startAlarms } = await import('../phone/browser/alarms.ts');
  startAlarms();
  await pass(0);
  return { shown, pass };
}
