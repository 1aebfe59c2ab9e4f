/*
 * Names the store slots of the quiz questions and foods, both empty lists until something is
 * stored.
 */
import type { QuizFood, QuizQuestion } from '../../../shared/quiz.ts';
import type { Slot } from '../../store/json.ts';

export const QUIZ_QUESTIONS: Slot<QuizQuestion[]> = { key: 'saglikli_gida_quiz_sorular_v1', initial: [] };
export const QUIZ_FOODS: Slot<QuizFood[]> = { key: 'saglikli_gida_quiz_gidalar_v1', initial: [] };
