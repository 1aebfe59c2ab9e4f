import { formatNumber } from '../../core/i18n/format.ts';
import type { BodyMetricsState } from '../../core/records/body/bodyMetrics.ts';
import { type CalorieGoalSurvey, estimateDetailedCalorieGoal } from '../../core/records/nutrition/calorieGoalRules.ts';
import { clamp, parseDecimal, parseWhole } from '../../shared/numbers.ts';

export type SurveyPayload = Omit<CalorieGoalSurvey, 'userId' | 'updatedAt'>;
export type SurveyChoice = 'sex' | 'goalMode' | 'occupationActivity';
export type SurveyNumber = Exclude<keyof SurveyPayload, SurveyChoice>;

/** The answers as edited: numbers are texts. */
export type CalorieSurveyForm = Pick<SurveyPayload, SurveyChoice> & Record<SurveyNumber, string>;

/** The questions with fixed answers. Each text ends the key `profileScreen.calorieSurvey…`. */
export const SURVEY_CHOICES: Record<SurveyChoice, { label: string; options: Record<string, string> }> = {
  sex: { label: 'SexLabel', options: { male: 'SexMale', female: 'SexFemale', other: 'SexOther' } },
  goalMode: { label: 'GoalModeLabel', options: { lose: 'GoalLose', maintain: 'GoalMaintain', gain: 'GoalGain' } },
  occupationActivity: {
    label: 'OccupationLabel',
    options: { desk: 'OccupationDesk', mixed: 'OccupationMixed', active: 'OccupationActive' },
  },
};

const write = (value: number) => formatNumber(value, { maximumFractionDigits: 2, useGrouping: false });

/** The body's measures are newer than the survey's where both are known. */
export const formFromSurvey = (
  survey: CalorieGoalSurvey | null,
  body: Pick<BodyMetricsState, 'heightCm' | 'currentWeight'> | null,
): CalorieSurveyForm => ({
  age: write(survey?.age || 40),
  sex: survey?.sex ?? 'other',
  heightCm: write(parseDecimal(body?.heightCm ?? '') || survey?.heightCm || 170),
  weightKg: write(parseDecimal(body?.currentWeight ?? '') || survey?.weightKg || 70),
  goalMode: survey?.goalMode ?? 'maintain',
  occupationActivity: survey?.occupationActivity ?? 'desk',
  workHoursPerDay: write(survey?.workHoursPerDay ?? 8),
  sittingHours: write(survey?.sittingHours ?? 8),
  weeklyExerciseDays: write(survey?.weeklyExerciseDays ?? 3),
  averageDailySteps: write(survey?.averageDailySteps || 6000),
});

const NUMBERS: SurveyNumber[] = [
  'age',
  'heightCm',
  'weightKg',
  'workHoursPerDay',
  'sittingHours',
  'weeklyExerciseDays',
  'averageDailySteps',
];

/** The answers that an estimate needs, and what they can be. A height in metres would halve the goal. */
const REQUIRED: Partial<Record<SurveyNumber, [least: number, most: number]>> = {
  age: [1, 120],
  heightCm: [50, 260],
  weightKg: [10, 400],
};

const read = (form: CalorieSurveyForm, name: SurveyNumber) =>
  name === 'averageDailySteps' ? parseWhole(form[name]) : parseDecimal(form[name]);

/** The key of what is wrong with an answer: it is missing or cannot be right. */
export function answerError(form: CalorieSurveyForm, name: SurveyNumber): string | undefined {
  const range = REQUIRED[name];
  const value = read(form, name);
  if (!range) return value === null && form[name].trim() ? 'app.form.wholeNumber' : undefined;
  if (value && clamp(value, ...range) === value) return undefined;
  return value ? 'app.form.implausible' : 'app.form.required';
}

/** Null while an answer is wrong. */
export function toPayload(form: CalorieSurveyForm): SurveyPayload | null {
  if (NUMBERS.some((name) => answerError(form, name))) return null;
  const number = (name: SurveyNumber) => read(form, name) ?? 0;
  const count = (name: SurveyNumber, most = Infinity) => clamp(Math.round(number(name)), 0, most);
  return {
    ...form,
    age: count('age'),
    heightCm: number('heightCm'),
    weightKg: number('weightKg'),
    workHoursPerDay: count('workHoursPerDay', 24),
    sittingHours: count('sittingHours', 24),
    weeklyExerciseDays: count('weeklyExerciseDays', 7),
    averageDailySteps: count('averageDailySteps'),
  };
}

/** The daily kcal that these answers give. */
export const targetOf = (answers: SurveyPayload) =>
  estimateDetailedCalorieGoal({ ...answers, userId: '', updatedAt: '' }).value;
