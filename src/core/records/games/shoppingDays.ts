import { declareUserKey } from '../../store/declarations.ts';

/** A user's days, newest first. Kept over a change of account, or a day's best would earn its points twice. */
export const shoppingDaysKey = declareUserKey('VE_SAGLIKLI_GIDA_ALISVERISI_GUNLUK_SKOR_V1:');

export interface ShoppingGameDayRecord {
  /** The local day. */
  gunAnahtari: string;
  /** The day's best score, at least 0. */
  enYuksekPuan: number;
  /** Games finished. */
  oturumSayisi: number;
  sonOynanmaTarihi: string;
  /** Points of the day that the wellness score has already. */
  sonVelmoraKatkisi: number;
}
