import { roundTo } from '../../shared/numbers.ts';

export interface FallRecord {
  /** Epoch ms. */
  zaman: number;
  /** Peak acceleration in m/s². */
  ivme: number;
  /** One of the fixed texts below. Show it with `describeFall`. */
  aciklama: string;
}

// Stored and sent as they stand.
export const DETECTED_FALL = 'Gyro sivrilmesi, carpma ve sonrasinda hareketsizlik algilandi';
export const TEST_FALL = 'Test dusme tetikleme';
export const PLAIN_FALL = 'Dusme algilandi';
export const WALK_FALL = 'Yuruyus esnasinda dusme algilandi';
const WALK_PREFIX = 'Yuruyus esnasinda: ';

export const createKayit = (zaman: number, ivme: number, aciklama: string): FallRecord => ({
  zaman,
  ivme: roundTo(ivme, 2),
  aciklama,
});

export const isTestFall = ({ aciklama }: Pick<FallRecord, 'aciklama'>) => aciklama.endsWith(TEST_FALL);

/** The description that the contacts get. */
export function resolveTriggerContextStatus(aciklama: string, isWalking: boolean): string {
  const given = aciklama.trim();
  const isPlain = ['', PLAIN_FALL, DETECTED_FALL].includes(given);
  if (isWalking) return isPlain ? WALK_FALL : WALK_PREFIX + given;
  return isPlain ? PLAIN_FALL : given;
}
