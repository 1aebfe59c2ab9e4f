/*
 * Declares the storage key of the quiz sessions and its account-change rule.
 */
import { declareKey } from '../../store/declarations.ts';

export const QUIZ_SESSIONS_KEY = declareKey({
  key: 'saglikli_gida_quiz_oturumlar_v1',
  atAccountChange: 'removeUnowned',
});
