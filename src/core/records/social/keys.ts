import { declareKey } from '../../store/declarations.ts';

declareKey({ key: 'challenge_cache_v1', atAccountChange: 'removeUnowned' }); // of former versions
