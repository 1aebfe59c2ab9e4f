import { declareKey } from '../../store/declarations.ts';

/** The unfinished walk as it last stood, and as it stood at its last pause. */
export const ACTIVE_WALK_KEY = declareKey({ key: '@yuruyus_aktif_oturum', atAccountChange: 'setAside' });
export const PAUSED_WALK_KEY = declareKey({ key: '@yuruyus_duraklatilan_oturum', atAccountChange: 'setAside' });
