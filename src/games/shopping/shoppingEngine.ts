import type { Random } from '../shared/shuffle.ts';
import {
  type BasketRect,
  ekranDisindaMi,
  type FallingFood,
  type Field,
  gidalariIlerlet,
  SAGLIKLI_GIDA_OYUNU_SABITLERI as RULES,
  sepetIcineGirdiMi,
  sepetKonumunuSinirla,
  varsayilanSepet,
  yeniDusenGidaOlustur,
} from './shoppingRules.ts';

export interface ShoppingGame {
  /** Ready, playing, paused, finished. */
  durum: 'hazir' | 'oynaniyor' | 'duraklatildi' | 'bitti';
  kalanSureMs: number;
  dusenGidalar: FallingFood[];
  /** In the order caught. */
  caught: FallingFood[];
  sepet: BasketRect;
  oyunAlani: Field;
  sinceSpawnMs: number;
  spawned: number;
}

export const newShoppingGame = (oyunAlani: Field): ShoppingGame => ({
  durum: 'hazir',
  kalanSureMs: RULES.oyunSuresiMs,
  dusenGidalar: [],
  caught: [],
  sepet: varsayilanSepet(oyunAlani),
  oyunAlani,
  sinceSpawnMs: 0,
  spawned: 0,
});

export const scoreOf = (caught: FallingFood[]) => caught.reduce((total, { gida }) => total + gida.puanDegeri, 0);

/** Starts a fresh game, from any state. */
export const oyunuBaslat = (game: ShoppingGame): ShoppingGame => ({
  ...newShoppingGame(game.oyunAlani),
  durum: 'oynaniyor',
});

export const oyunuDuraklat = (game: ShoppingGame): ShoppingGame =>
  game.durum === 'oynaniyor' ? { ...game, durum: 'duraklatildi' } : game;

export const oyunuSurdur = (game: ShoppingGame): ShoppingGame =>
  game.durum === 'duraklatildi' ? { ...game, durum: 'oynaniyor' } : game;

export const sepetiHareketEttir = (game: ShoppingGame, x: number): ShoppingGame => ({
  ...game,
  sepet: { ...game.sepet, x: sepetKonumunuSinirla(x, game.oyunAlani.width) },
});

/** A new size centres the basket. A field that is not laid out has none. */
export function oyunAlaniniGuncelle(game: ShoppingGame, field: Field): ShoppingGame {
  const isSame = field.width === game.oyunAlani.width && field.height === game.oyunAlani.height;
  return isSame || field.width <= 0 || field.height <= 0
    ? game
    : { ...game, oyunAlani: field, sepet: varsayilanSepet(field) };
}

/** One frame: the clock, the fall, at most one new food, the catches. */
export function advanceShoppingGame(game: ShoppingGame, elapsedMs: number, random: Random): ShoppingGame {
  if (game.durum !== 'oynaniyor') return game;
  const kalanSureMs = Math.max(0, game.kalanSureMs - elapsedMs);
  const foods = gidalariIlerlet(game.dusenGidalar, elapsedMs);
  let { spawned } = game;
  let sinceSpawnMs = game.sinceSpawnMs + elapsedMs;
  if (sinceSpawnMs >= RULES.spawnAraligiMs && foods.length < RULES.eszamanliMaksimumGida) {
    // The rest of this frame counts towards the next food, or a slow display would get fewer. A wait for room does not.
    sinceSpawnMs = game.sinceSpawnMs < RULES.spawnAraligiMs ? sinceSpawnMs - RULES.spawnAraligiMs : 0;
    spawned += 1;
    foods.push(yeniDusenGidaOlustur(spawned, game.oyunAlani.width, foods, random));
  }
  const caught = foods.filter((food) => sepetIcineGirdiMi(food, game.sepet));
  return {
    ...game,
    durum: kalanSureMs > 0 ? 'oynaniyor' : 'bitti',
    kalanSureMs,
    dusenGidalar: foods.filter((food) => !caught.includes(food) && !ekranDisindaMi(food, game.oyunAlani.height)),
    caught: caught.length > 0 ? [...game.caught, ...caught] : game.caught,
    sinceSpawnMs,
    spawned,
  };
}
