import type { QuizFood, QuizQuestion } from '../../../shared/quiz.ts';
import { declareKey } from '../../store/declarations.ts';

export const QUIZ_QUESTIONS = {
  key: declareKey({ key: 'saglikli_gida_quiz_sorular_v1', atAccountChange: 'keep' }),
  initial: [] as QuizQuestion[],
};

export const QUIZ_FOODS = {
  key: declareKey({ key: 'saglikli_gida_quiz_gidalar_v1', atAccountChange: 'keep' }),
  initial: [] as QuizFood[],
};
