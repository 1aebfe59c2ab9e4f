import { ALISVERIS_OYUNU_GIDA_HAVUZU, type FoodPoolItem, GIDA_PUANLARI } from '../../nutrition/foodPools.ts';
import { clamp } from '../../shared/numbers.ts';
import { pickOne, type Random } from '../shared/shuffle.ts';

/** Lengths in px, speeds in px a second. */
export const SAGLIKLI_GIDA_OYUNU_SABITLERI = {
  oyunSuresiMs: 135_000,
  spawnAraligiMs: 1350,
  minimumHiz: 46,
  maksimumHiz: 74,
  eszamanliMaksimumGida: 6,
  kartGenisligi: 59,
  kartYuksekligi: 77,
  sepetGenisligi: 164,
  sepetYuksekligi: 58,
  sepetAltBosluk: 24,
  ...GIDA_PUANLARI,
  gunlukKatkiCarpani: 0.35,
  tarihceLimiti: 45,
} as const;

const RULES = SAGLIKLI_GIDA_OYUNU_SABITLERI;
const LANE_GAP = 12;
const LANE_STEP = RULES.kartGenisligi + LANE_GAP;
/** A lane is busy until the top of its last card has passed this line. */
const BUSY_UNTIL_Y = RULES.kartYuksekligi + 18;

export interface Field {
  width: number;
  height: number;
}

export type BasketRect = Field & { x: number; y: number };

export interface FallingFood {
  id: number;
  gida: FoodPoolItem;
  x: number;
  y: number;
  hiz: number;
}

/** The left edges of the lanes; there is always one. */
export function laneKonumlariniOlustur(fieldWidth: number): number[] {
  const lanes = Math.max(1, Math.floor((fieldWidth - LANE_GAP) / LANE_STEP));
  return Array.from({ length: lanes }, (_, i) => LANE_GAP + i * LANE_STEP);
}

/** A new food just above the field, in a free lane if there is one. */
export function yeniDusenGidaOlustur(
  id: number,
  fieldWidth: number,
  foods: FallingFood[],
  random: Random,
): FallingFood {
  const lanes = laneKonumlariniOlustur(fieldWidth);
  const free = lanes.filter((lane) => !foods.some(({ x, y }) => Math.abs(lane - x) < LANE_STEP && y < BUSY_UNTIL_Y));
  return {
    id,
    x: pickOne(free.length > 0 ? free : lanes, random),
    y: -RULES.kartYuksekligi,
    gida: pickOne(ALISVERIS_OYUNU_GIDA_HAVUZU, random),
    hiz: RULES.minimumHiz + random() * (RULES.maksimumHiz - RULES.minimumHiz),
  };
}

export const gidalariIlerlet = (foods: FallingFood[], elapsedMs: number) =>
  foods.map((food) => ({ ...food, y: food.y + (food.hiz * elapsedMs) / 1000 }));

export const ekranDisindaMi = ({ y }: FallingFood, fieldHeight: number) => y > fieldHeight + RULES.kartYuksekligi + 8;

/** Touching edges count, also from the side. */
export const sepetIcineGirdiMi = ({ x, y }: Pick<FallingFood, 'x' | 'y'>, basket: BasketRect) =>
  x + RULES.kartGenisligi >= basket.x &&
  x <= basket.x + basket.width &&
  y + RULES.kartYuksekligi >= basket.y &&
  y <= basket.y + basket.height;

export const sepetKonumunuSinirla = (x: number, fieldWidth: number) =>
  clamp(x, 0, Math.max(0, fieldWidth - RULES.sepetGenisligi));

export const varsayilanSepet = ({ width, height }: Field): BasketRect => ({
  x: Math.max(0, (width - RULES.sepetGenisligi) / 2),
  y: Math.max(0, height - RULES.sepetYuksekligi - RULES.sepetAltBosluk),
  width: RULES.sepetGenisligi,
  height: RULES.sepetYuksekligi,
});

/** What a day's best score is worth in the wellness score. */
export const alisverisOyunuKatkiHesapla = (score: number) => Math.max(0, Math.round(score * RULES.gunlukKatkiCarpani));
