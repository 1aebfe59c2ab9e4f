import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import { earnVelmoraScore } from '../../core/records/daily/scoreLedger.ts';
import { type ShoppingGameDayRecord, shoppingDaysKey } from '../../core/records/games/shoppingDays.ts';
import { readOptionalJSON } from '../../core/store/json.ts';
import { alisverisOyunuKatkiHesapla, SAGLIKLI_GIDA_OYUNU_SABITLERI } from './shoppingRules.ts';

const asDays = (stored: unknown): ShoppingGameDayRecord[] => (Array.isArray(stored) ? stored : []);

/** The user's days, newest first. */
export const alisverisOyunuGecmisiniGetir = async (userId: string) =>
  asDays(await readOptionalJSON(shoppingDaysKey(userId)));

export const bugunkuAlisverisOyunuKaydiniGetir = async (userId: string) =>
  (await alisverisOyunuGecmisiniGetir(userId)).find(({ gunAnahtari }) => gunAnahtari === getBusinessDayKey()) ?? null;

export interface ShoppingReward {
  bugunEnYuksekPuan: number;
  /** Points that this game added. */
  velmoraKatkisi: number;
  yeniRekor: boolean;
}

/** Stores a finished game and, in the same write, the points by which it raises the day's best. */
export async function alisverisOyunuSkorunuVelmoraaYansit(userId: string, score: number): Promise<ShoppingReward> {
  const now = new Date();
  const gunAnahtari = getBusinessDayKey(now);
  let reward!: ShoppingReward;
  await earnVelmoraScore<[ShoppingGameDayRecord[]]>(
    userId,
    [{ key: shoppingDaysKey(userId), initial: [] }],
    (stored) => {
      const days = asDays(stored);
      const before = days.find((day) => day.gunAnahtari === gunAnahtari);
      const bestBefore = before?.enYuksekPuan ?? 0;
      const best = Math.max(bestBefore, score);
      const today: ShoppingGameDayRecord = {
        gunAnahtari,
        enYuksekPuan: best,
        oturumSayisi: (before?.oturumSayisi ?? 0) + 1,
        sonOynanmaTarihi: now.toISOString(),
        sonVelmoraKatkisi: alisverisOyunuKatkiHesapla(best),
      };
      const points = today.sonVelmoraKatkisi - alisverisOyunuKatkiHesapla(bestBefore);
      reward = { bugunEnYuksekPuan: best, velmoraKatkisi: points, yeniRekor: score > bestBefore };
      return {
        records: [
          [today, ...days.filter((day) => day !== before)].slice(0, SAGLIKLI_GIDA_OYUNU_SABITLERI.tarihceLimiti),
        ],
        award: {
          totalDelta: points,
          breakdown: { nutrition: points },
          source: 'healthy_food_shopping_game',
          syncToServer: true,
        },
      };
    },
  );
  return reward;
}
