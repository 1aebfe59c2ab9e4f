import { declareKey } from '../../store/declarations.ts';

export const SHOPPING_DAY_KEY = declareKey({
  key: 'VE_SAGLIKLI_GIDA_ALISVERISI_GUNLUK_SKOR_V1',
  atAccountChange: 'removeUnowned',
});
export const QUIZ_SESSIONS_KEY = declareKey({
  key: 'saglikli_gida_quiz_oturumlar_v1',
  atAccountChange: 'removeUnowned',
});
export const FRIEND_GAME_KEY = declareKey({ key: '@ve_friend_game_state_v2', atAccountChange: 'removeUnowned' });
export const FRIEND_GAME_GOAL_KEY = declareKey({ key: '@ve_friend_game_goal_v1', atAccountChange: 'removeUnowned' });
