import { getBusinessDayKey } from '../../core/day/businessDay.ts';
import type { StoredKey } from '../../phone/contract.ts';

const SIX_HOURS_MS = 6 * 3_600_000;

export interface DayFigures {
  userId: string;
  /** Glasses. */
  water: number;
  waterTarget: number;
  steps: number;
  /** kcal. */
  calories: number;
  calorieTarget: number;
  /** 0 when not known. */
  bmi: number;
  isLosingAnAim: boolean;
  /** The user wants to be reminded of breathing exercises and has done too few this month. */
  isBreathingBehind: boolean;
}

export interface ProgressNotice {
  /** Where the last time is kept: `push_day_…` once a day, `push_last_…` once in six hours. */
  marker: StoredKey;
  textKey: string;
  isSpoken?: boolean;
}

function bmiNotice(bmi: number): ProgressNotice {
  if (bmi < 18.5) return { marker: 'push_last_bmi_dusuk', textKey: 'app.reminders.bmiLow' };
  if (bmi <= 25) return { marker: 'push_last_bmi_normal', textKey: 'app.reminders.bmiNormal' };
  return { marker: 'push_last_bmi_yuksek', textKey: 'app.reminders.bmiHigh' };
}

/** What there is to tell the user about the day, whether or not it has been told already. */
export function progressNotices(day: DayFigures, now: Date): ProgressNotice[] {
  const notices: ProgressNotice[] = [];
  if (now.getHours() >= 14 && day.water < Math.ceil(day.waterTarget * 0.5)) {
    notices.push({
      marker: 'push_day_water_midday_below_half',
      textKey: 'app.reminders.waterBehind',
    });
  }
  if (day.isLosingAnAim && day.calories >= day.calorieTarget * 0.75 && day.steps <= 0) {
    notices.push({
      marker: 'push_day_calorie_75_no_steps',
      textKey: 'app.reminders.caloriesNoSteps',
    });
  }
  if (day.isBreathingBehind) {
    notices.push({
      marker: `push_day_breath_monthly_low_${day.userId}`,
      textKey: 'app.reminders.breathBehind',
      isSpoken: true,
    });
  }
  const isBmiTold = day.bmi > 0 && (day.isLosingAnAim || day.bmi <= 25);
  return isBmiTold ? [...notices, bmiNotice(day.bmi)] : notices;
}

const isDaily = (marker: string) => marker.startsWith('push_day_');

/** What the marker holds once the notice has been shown. */
export const stampOf = (marker: string, now: Date) =>
  isDaily(marker) ? getBusinessDayKey(now) : String(now.getTime());

export function wasTold(marker: string, stored: string | null, now: Date): boolean {
  if (!stored) return false;
  return isDaily(marker) ? stored === getBusinessDayKey(now) : Math.abs(now.getTime() - Number(stored)) < SIX_HOURS_MS;
}
