import { declareKey } from '../../store/declarations.ts';

declareKey({ key: 'challenge_cache_v1', atAccountChange: 'removeForeign' }); // of former versions
