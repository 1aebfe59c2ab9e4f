import { vi } from 'vitest';
import type { EmergencyContact } from '../core/records/safety/emergencyRules.ts';
import { startSession } from '../core/session/session.ts';
import { writeJSON } from '../core/store/json.ts';
import { resetWalkSessionState } from '../core/walk/walkSession.ts';
import { phone, type Subscription, type VelmoraEmergencyCall } from '../phone/index.ts';
import { fakeMotion, keyInTest, memoryStore } from '../phone/testing.ts';
import { type Clock, systemClock } from './clock.ts';
import { createSafety } from './createSafety.ts';

export const NUMBERS = ['+905550102030', '05550102031', '05550102032'];
export const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

export const storeContacts = (contacts: Partial<EmergencyContact>[], userId = '7') =>
  writeJSON(keyInTest(`VE_EMERGENCY_SETTINGS:${userId}`), { contacts, countdownSeconds: 45, speakerOnCall: true });

export const signIn = (id: string, name: string) => startSession({ id, name, email: `${id}@example.com` });

const subscriptions: Subscription[] = [];

/** A browser with fake timers and user 7 signed in, who has three contacts and a countdown of 45 s. */
export async function aPhone() {
  for (const subscription of subscriptions.splice(0)) subscription.remove();
  vi.useRealTimers();
  vi.useFakeTimers({ now: Date.UTC(2026, 4, 4, 10) });
  vi.spyOn(console, 'debug').mockImplementation(() => {});
  resetWalkSessionState();
  const seen = { sounds: 0, screenLocks: 0, outgoing: [] as string[], texts: [] as string[] };
  const texts = new Map<string, string>();
  const motion = fakeMotion();
  Object.assign(phone, { store: memoryStore(texts), motion, VelmoraEmergencyCall: undefined, speech: undefined });
  phone.permissions = { ...phone.permissions, check: async () => true, request: async () => 'denied' };
  phone.VelmoraLocation = { getCurrentLocation: async () => ({ latitude: 41, longitude: 29 }) };
  phone.VelmoraGameSound = { play: async () => ++seen.sounds > 0 };
  phone.links = { ...phone.links, canOpen: async () => true, open: async (url) => void seen.outgoing.push(url) };
  phone.wakeLock = {
    hold() {
      seen.screenLocks += 1;
      return () => void seen.screenLocks--;
    },
  };
  await signIn('7', 'Deniz');
  await storeContacts(NUMBERS.map((number) => ({ phone: number })));

  /** The services of one page. `close` stops its clock, as closing the page would. */
  function openPage() {
    let isOpen = true;
    const clock: Clock = {
      now: systemClock.now,
      sleep: (ms) => new Promise((resolve) => setTimeout(() => isOpen && resolve(), ms)),
      every: (ms, tick) => systemClock.every(ms, () => isOpen && tick()),
    };
    const view = { showScreen: vi.fn(), tellNoContact: vi.fn() };
    const safety = createSafety(clock, view);
    const following = safety.alarm.follow();
    subscriptions.push(following);
    const close = () => {
      isOpen = false;
      following.remove();
      phone.store = memoryStore(texts); // its locks go with it
    };
    return { ...safety, view, close };
  }

  /** Hands in a calling module. The contact with the number `answers` picks up; the others let it ring. */
  function withModule(answers?: string, methods: VelmoraEmergencyCall = {}) {
    phone.VelmoraEmergencyCall = {
      async sendSms(number, text) {
        seen.outgoing.push(`sms ${number}`);
        return seen.texts.push(text) > 0;
      },
      async callNumber(number) {
        seen.outgoing.push(`call ${number}`);
        if (answers) phone.events.emit('VelmoraEmergencyCallStateChanged', { phone: answers, state: 'offhook' });
      },
      ...methods,
    };
  }
  return { seen, texts, motion, openPage, withModule };
}

export const aFall = (aciklama = '') => ({ zaman: Date.now(), ivme: 30, aciklama });
