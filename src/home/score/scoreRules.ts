import type { TFunction } from 'i18next';
import { formatNumber, formatPoints } from '../../core/i18n/format.ts';
import { roundTo, sum } from '../../shared/numbers.ts';

const SU_BARDAK = 2;
const SU_MAX_BARDAK = 15;
const ADIM_PUAN_CARPANI = 0.01;
const POINTS_PER_KG = 10;
const IDEAL_BMI = { min: 18.5, max: 24.9 };
const KALORI_DEFISIT_COEFF = 0.5;
const KALORI_DEFISIT_MAX = 500;
const SLEEP_TARGET_HOURS = 8;
const SLEEP_NEAR_MINUTES = 10;
const SOSYAL_PAYLASIM = 10;
const SOSYAL_BEGENI = 2;
const SOSYAL_YORUM = 3;
const SOSYAL_MAX = 150;
const PODIUM_TOP3 = 20;
const GLOBAL_TOP5 = 30;

/** One user's figures of today. */
export interface ScoreCardInputs {
  /** Else only weight that was gained earns points, and calories neither earn nor cost any. */
  isLosingAnAim: boolean;
  su: { bardak_sayisi: number };
  adim: { adim_sayisi: number };
  /** In kg: the first weight, or that at the start of the goal where losing is no aim, and the latest. */
  kilo: { ilk?: number; son?: number };
  bmi: { deger: number | null };
  /** kcal eaten, and the target. */
  kalori: { gunluk_alinan: number; hedef: number };
  uyku: { saat: number };
  /** The place in the weekly friends leaderboard. */
  podium: { sira?: number };
  ziplama: { jumps: number; score: number };
  gidaSepeti: { sessions: number; score: number };
  /** The last two are known to the server alone. */
  global: { sira?: number } | null;
  sosyal: { paylasim?: number; begeni?: number; yorum?: number } | null;
}

export interface ScoreRow {
  baslik: string;
  /** May be negative, or have one decimal. Null when there is nothing to rate. */
  puan: number | null;
  aciklama: string;
}

export interface ScoreCardResult {
  detaylar: ScoreRow[];
  toplam: number;
}

/** The points of a row, and its description as a key under `scoreCard`, else of any text, with its values. */
type Verdict = [points: number | null, key: string, values?: Record<string, string | number>];

const NO_DATA: Verdict = [null, 'descriptions.noData'];
const NONE: Verdict = [0, 'descriptions.none'];

export const formatSignedPoints = (points: number | null) =>
  formatNumber(points, { maximumFractionDigits: 1, signDisplay: 'exceptZero' });

export function hesaplaUykuPuani(hours: number): { puan: number; dakikaFarki: number } {
  const dakikaFarki = Math.round(Math.abs(hours - SLEEP_TARGET_HOURS) * 60);
  if (dakikaFarki === 0) return { puan: 20, dakikaFarki };
  return { puan: dakikaFarki <= SLEEP_NEAR_MINUTES ? 15 : -Math.round(dakikaFarki / 6), dakikaFarki };
}

/** In the order of the card. */
const RULES: Record<string, (inputs: ScoreCardInputs) => Verdict> = {
  water({ su }) {
    const current = Math.min(SU_MAX_BARDAK, su.bardak_sayisi);
    return [current * SU_BARDAK, 'descriptions.water', { current, target: SU_MAX_BARDAK }];
  },
  steps({ adim }) {
    const count = Math.max(0, adim.adim_sayisi);
    if (count === 0) return NO_DATA;
    return [roundTo(count * ADIM_PUAN_CARPANI, 1), 'descriptions.steps', { count }];
  },
  weight({ isLosingAnAim, kilo: { ilk, son } }) {
    if (ilk === undefined || son === undefined) return NO_DATA;
    const lost = roundTo(ilk - son, 2);
    if (!isLosingAnAim && lost >= 0) return [0, 'app.social.units.kg', { value: son }];
    const delta = formatNumber(son - ilk, {
      minimumFractionDigits: 1,
      maximumFractionDigits: 1,
      signDisplay: 'always',
    });
    const points = Math.sign(lost) * Math.round(Math.abs(lost) * POINTS_PER_KG);
    return [isLosingAnAim ? points : -points, 'descriptions.weight', { start: ilk, end: son, delta }];
  },
  bmi({ bmi: { deger } }) {
    if (!deger) return [null, 'descriptions.bmiMissing'];
    // Rounded, or floating-point noise could begin another whole unit.
    const off = roundTo(Math.max(0, IDEAL_BMI.min - deger, deger - IDEAL_BMI.max), 2);
    const figures = Object.entries({ ...IDEAL_BMI, bmi: deger, diff: off });
    const values = Object.fromEntries(figures.map(([name, value]) => [name, formatNumber(value, 1)]));
    return [Math.max(0, 100 - Math.ceil(off) * 10), off ? 'descriptions.bmiRange' : 'descriptions.bmiIdeal', values];
  },
  calories({ isLosingAnAim, kalori: { gunluk_alinan: intake, hedef: target } }) {
    if (target <= 0 || intake <= 0) return NO_DATA;
    if (!isLosingAnAim) return [0, 'profileScreen.calorieBasketTodayConsumed', { value: intake }];
    const deficit = target - intake;
    if (deficit < 0) return [deficit, 'descriptions.calorieExcess', { target, intake, excess: -deficit }];
    const points = Math.min(KALORI_DEFISIT_MAX, roundTo(deficit * KALORI_DEFISIT_COEFF, 1));
    return [points, 'descriptions.calorieDeficit', { target, intake, deficit }];
  },
  sleep({ uyku }) {
    if (uyku.saat <= 0) return [null, 'noSleepData'];
    const { puan, dakikaFarki: minutes } = hesaplaUykuPuani(uyku.saat);
    if (minutes === 0) return [puan, 'descriptions.sleepPerfect'];
    return [puan, `descriptions.${minutes <= SLEEP_NEAR_MINUTES ? 'sleepNearTarget' : 'sleepOffTarget'}`, { minutes }];
  },
  social({ sosyal }) {
    const { paylasim: shares = 0, begeni: likes = 0, yorum: comments = 0 } = sosyal ?? {};
    const points = shares * SOSYAL_PAYLASIM + likes * SOSYAL_BEGENI + comments * SOSYAL_YORUM;
    return [Math.min(SOSYAL_MAX, points), 'descriptions.social', { shares, likes, comments }];
  },
  jump: ({ ziplama: { jumps, score } }) =>
    jumps > 0 ? [Math.max(0, score), 'descriptions.jump', { count: jumps }] : NONE,
  foodBasket: ({ gidaSepeti: { sessions, score } }) =>
    sessions > 0 ? [Math.max(0, score), 'descriptions.foodBasket', { count: sessions }] : NONE,
  podium: ({ podium: { sira: rank } }) =>
    rank ? [rank <= 3 ? PODIUM_TOP3 : 0, 'descriptions.podium', { rank }] : [0, 'descriptions.noPodium'],
  global({ global }) {
    const rank = global?.sira;
    return rank ? [rank <= 5 ? GLOBAL_TOP5 : 0, 'descriptions.global', { rank }] : NONE;
  },
};

export function hesaplaPuanlar(inputs: ScoreCardInputs, t: TFunction): ScoreCardResult {
  const detaylar = Object.entries(RULES).map(([category, rule]) => {
    const [puan, key, values = {}] = rule(inputs);
    const texts = Object.entries(values).map(([name, value]) => [
      name,
      typeof value === 'number' ? formatPoints(value) : value,
    ]);
    const aciklama = t([`scoreCard.${key}`, key], { replace: Object.fromEntries(texts) });
    return { baslik: t(`scoreCard.categories.${category}`), puan, aciklama };
  });
  return { detaylar, toplam: roundTo(sum(detaylar.map(({ puan }) => puan ?? 0)), 1) };
}

export const buildScoreShareText = (card: ScoreCardResult, allTime: number, link: string, t: TFunction) =>
  [
    `📊 ${t('scoreCard.title')}`,
    t('scoreCard.subtitle'),
    '',
    `${t('scoreCard.today')}: ${formatPoints(card.toplam)}`,
    `${t('scoreCard.total')}: ${formatNumber(allTime)}`,
    '',
    ...card.detaylar.map(({ baslik, aciklama, puan }) => `${baslik}: ${aciklama} (${formatSignedPoints(puan)})`),
    '',
    t('profileScreen.shareJoinUs'),
    link,
  ].join('\n');
