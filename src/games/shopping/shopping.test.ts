import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getLocalVelmoraScore } from '../../core/records/daily/scoreLedger.ts';
import { shoppingDaysKey } from '../../core/records/games/shoppingDays.ts';
import { phone } from '../../phone/index.ts';
import { faultyStore, memoryStore, phoneIsFull } from '../../phone/testing.ts';
import {
  advanceShoppingGame,
  newShoppingGame,
  oyunuBaslat,
  oyunuDuraklat,
  oyunuSurdur,
  scoreOf,
  sepetiHareketEttir,
} from './shoppingEngine.ts';
import { laneKonumlariniOlustur, sepetIcineGirdiMi, yeniDusenGidaOlustur } from './shoppingRules.ts';
import { alisverisOyunuGecmisiniGetir, alisverisOyunuSkorunuVelmoraaYansit as finish } from './shoppingService.ts';

const started = () => oyunuBaslat(newShoppingGame({ width: 362, height: 500 }));

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2026, 2, 28, 12), toFake: ['Date'] });
  vi.stubGlobal('fetch', async () => Promise.reject(new TypeError('offline')));
  phone.store = memoryStore();
});
afterEach(() => void vi.useRealTimers());

test('lanes fit the field, and a new food avoids a busy one while it can', () => {
  expect([40, 153, 154, 315].map(laneKonumlariniOlustur)).toEqual([[12], [12], [12, 83], [12, 83, 154, 225]]);
  const first = yeniDusenGidaOlustur(1, 154, [], () => 0);
  const second = yeniDusenGidaOlustur(2, 154, [first], () => 0);
  expect([first.x, second.x, yeniDusenGidaOlustur(3, 154, [first, second], () => 0).x]).toEqual([12, 83, 12]);
  expect(yeniDusenGidaOlustur(2, 154, [{ ...first, y: 95 }], () => 0).x).toBe(12);
});

test('touching the basket is a catch, and the basket stays in the field', () => {
  const { sepet } = sepetiHareketEttir(started(), -40);
  const places = [
    { x: 0, y: 341 },
    { x: 0, y: 340 },
    { x: 164, y: 440 },
    { x: 165, y: 440 },
  ];
  expect(places.map((place) => sepetIcineGirdiMi(place, sepet))).toEqual([true, false, true, false]);
  expect(sepetiHareketEttir(started(), 500).sepet.x).toBe(198);
});

test('a game is the same at 30, 60 and 120 frames a second', () => {
  const [slow, ...others] = [30, 60, 120].map((rate) => {
    let game = started();
    let frames = 0;
    let mostFoods = 0;
    for (; game.durum === 'oynaniyor'; frames += 1) {
      game = advanceShoppingGame(game, 1000 / rate, () => 0.5);
      mostFoods = Math.max(mostFoods, game.dusenGidalar.length);
    }
    return { seconds: Math.round(frames / rate), spawned: game.spawned, score: scoreOf(game.caught), mostFoods };
  });
  expect(slow).toMatchObject({ seconds: 135, mostFoods: 6 });
  expect(slow?.score).toBeGreaterThan(900);
  for (const other of others) {
    expect(other).toMatchObject({ seconds: 135, score: slow?.score });
    expect(Math.abs(other.spawned - (slow?.spawned ?? 0))).toBeLessThanOrEqual(1); // one is due in the very last frame
  }
});

test('a full field gets no seventh food, and a paused game stands still', () => {
  const foods = Array.from({ length: 6 }, (_, id) => yeniDusenGidaOlustur(id, 362, [], () => 0));
  const full = advanceShoppingGame({ ...started(), dusenGidalar: foods, sinceSpawnMs: 5000 }, 16, Math.random);
  expect(full.dusenGidalar).toHaveLength(6);
  expect(advanceShoppingGame({ ...full, dusenGidalar: [] }, 16, Math.random)).toMatchObject({
    spawned: 1,
    sinceSpawnMs: 0,
  });
  expect(oyunuSurdur(advanceShoppingGame(oyunuDuraklat(full), 64, Math.random))).toEqual(full);
});

test('only a new best of the user and the day earns points', async () => {
  const points = async (score: number, userId = '7') => (await finish(userId, score)).velmoraKatkisi;
  expect(await finish('7', -15)).toEqual({ bugunEnYuksekPuan: 0, velmoraKatkisi: 0, yeniRekor: false });
  expect([await points(40), await points(100), await points(90), await points(90, '8')]).toEqual([14, 21, 0, 31]);
  expect(await getLocalVelmoraScore('7')).toMatchObject({ today: 35, breakdown: { nutrition: 35 } });
  vi.setSystemTime(new Date(2026, 2, 29, 0, 1));
  expect(await points(10)).toBe(4);
  expect(await alisverisOyunuGecmisiniGetir('7')).toMatchObject([
    { gunAnahtari: '2026-03-29', oturumSayisi: 1 },
    { enYuksekPuan: 100, oturumSayisi: 4, sonVelmoraKatkisi: 35 },
  ]);
});

test('a failed save keeps neither best nor points, so the retry earns them', async () => {
  const texts = new Map([[shoppingDaysKey('7'), '{}']]);
  phone.store = faultyStore(
    (operation, keys) => (operation === 'write' && keys.includes('score_7') ? phoneIsFull() : undefined),
    texts,
  );
  await expect(finish('7', 100)).rejects.toThrow();
  phone.store = memoryStore(texts);
  expect((await finish('7', 100)).velmoraKatkisi).toBe(35);
});
