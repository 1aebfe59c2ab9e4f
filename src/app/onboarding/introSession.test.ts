/*
 * Checks whom the first screen sends home and what the demo start leaves in the store. Each test
 * fills a plain map that lies under a memory store, runs one function of introSession.ts, and then
 * looks at the openHome mock and at the stored texts. Failing reads and writes are played by
 * replacing methods of that store.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { i18n } from '../../core/i18n/i18n.ts';
import { DEMO_EMAIL } from '../../core/session/session.ts';
import { phone, type StoredKey } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { forwardSignedInUser, startDemoSession } from './introSession.ts';

/**
 * getMany answers in the order of its keys, so the expected lists below follow this order: id,
 * address, name.
 */
const KEYS: StoredKey[] = ['userId', 'userEmail', 'userName'];

/**
 * The memory store works on this very map, so a test can fill it beforehand and read from it what
 * was written.
 */
let texts: Map<string, string>;
const openHome = vi.fn();

// A new map and store for each test also drop the methods that an earlier test replaced.
beforeEach(() => {
  texts = new Map();
  phone.store = memoryStore(texts);
  openHome.mockReset();
});

/**
 * Writes to the map directly, so the setup does not depend on the store's own methods.
 */
const keep = (stored: Record<string, string>) => {
  for (const [key, text] of Object.entries(stored)) texts.set(key, text);
};

describe('whoever is signed in is sent home', () => {
  // A complete session without a record. The cases below spread it and spoil one key, so that this
  // key alone explains the result.
  const session = { 'user-token': 'secret', userId: '12', userEmail: 'a@mail.org', userName: 'Old' };
  test.each([
    { why: 'a whole session without a record keeps its keys', stored: session, keys: ['12', 'a@mail.org', 'Old'] },
    {
      why: 'a record needs no token and puts the keys in order',
      stored: { 'user-info': '{"id":12,"email":" A@Mail.ORG "}' },
      keys: ['12', 'a@mail.org', ''],
    },
    {
      why: 'the record wins over the keys',
      stored: { ...session, 'user-info': '{"id":"13","email":"b@mail.org","name":" Bo "}' },
      keys: ['13', 'b@mail.org', 'Bo'],
    },
  ])('$why', async ({ stored, keys }) => {
    keep(stored);
    await forwardSignedInUser(openHome);
    expect(openHome).toHaveBeenCalledOnce();
    expect(await phone.store.getMany(KEYS)).toEqual(keys);
  });

  test('even when the phone can no longer write', async () => {
    keep({ 'user-info': '{"id":"12","email":"a@mail.org"}' });
    vi.spyOn(console, 'warn').mockReturnValueOnce();
    // Both ways of writing fail while reading still works. The person is known from the record, so
    // the failed write is swallowed and home opens all the same.
    const full = () => Promise.reject(new Error('no space'));
    Object.assign(phone.store, { setMany: full, removeMany: full });
    await forwardSignedInUser(openHome);
    expect(openHome).toHaveBeenCalledOnce();
  });

  test.each<{ why: string; stored: Record<string, string> }>([
    { why: 'a new phone', stored: {} },
    { why: 'no token', stored: { ...session, 'user-token': ' ' } },
    { why: 'the demo id with blanks', stored: { ...session, userId: ' 0 ' } },
    { why: 'the demo address in capitals', stored: { ...session, userEmail: ` ${DEMO_EMAIL.toUpperCase()}` } },
    { why: 'a damaged record', stored: { 'user-info': '{"id":"12"' } },
    { why: 'a demo record', stored: { 'user-info': '{"id":"12","email":"a@mail.org","demo":true}' } },
  ])('nobody is: $why', async ({ stored }) => {
    keep(stored);
    // A copy, because `texts` itself would change along with any write and the comparison would
    // then prove nothing.
    const before = new Map(texts);
    await forwardSignedInUser(openHome);
    expect(openHome).not.toHaveBeenCalled();
    expect(texts).toEqual(before);
  });

  test('nor does a store that cannot be read move anybody', async () => {
    // A failed read counts as no session, so the promise resolves and the visitor stays.
    phone.store.getMany = () => Promise.reject(new Error('closed'));
    await forwardSignedInUser(openHome);
    expect(openHome).not.toHaveBeenCalled();
  });
});

describe('the demo start', () => {
  // A stored appLang counts only when manualLanguageSelection is 'true': 'tr' alone still gives
  // 'en', both together give 'tr'.
  test.each<{ why: string; stored: Record<string, string>; language: string }>([
    { why: 'English on a new phone', stored: {}, language: 'en' },
    { why: 'not a language that nobody chose', stored: { appLang: 'tr' }, language: 'en' },
    { why: 'the chosen language', stored: { appLang: 'tr', manualLanguageSelection: 'true' }, language: 'tr' },
  ])('takes $why, and the demo user a name in it', async ({ stored, language }) => {
    keep(stored);
    await startDemoSession(openHome);
    // Looks the name up in the expected language, whichever one is current, after the start has
    // applied it.
    const name = i18n.getFixedT(language)('profileScreen.demoUser');
    expect(i18n.language).toBe(language);
    expect(await phone.store.getMany(['appLang', ...KEYS])).toEqual([language, '0', DEMO_EMAIL, name]);
    expect(JSON.parse(texts.get('user-info') ?? '')).toMatchObject({ id: '0', name, kilo: 70, boy: 170, demo: true });
    expect(openHome).toHaveBeenCalledOnce();
  });

  test('stays on the first screen when the phone cannot store it', async () => {
    // Storing the session comes before openHome, so its rejection reaches the caller and home
    // stays closed.
    phone.store.setMany = () => Promise.reject(new Error('no space'));
    await expect(startDemoSession(openHome)).rejects.toThrow('no space');
    expect(openHome).not.toHaveBeenCalled();
  });
});
