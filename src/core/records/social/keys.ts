import { declareKey } from '../../store/declarations.ts';

export const CHALLENGE_CACHE_KEY = declareKey({ key: 'challenge_cache_v1', atAccountChange: 'removeUnowned' });
