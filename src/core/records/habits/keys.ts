import { declareKey } from '../../store/declarations.ts';

export const MOOD_HISTORY_KEY = declareKey({ key: 'RUH_HALI_GECMISI', atAccountChange: 'removeUnowned' });
export const MOOD_QUEUE_KEY = declareKey({ key: 'OFFLINE_QUEUE', atAccountChange: 'removeUnowned' });
export const WATER_RACE_KEY = declareKey({ key: 'water_race_players', atAccountChange: 'removeUnowned' });
export const WATER_RACE_DATE_KEY = declareKey({ key: 'water_race_players:date', atAccountChange: 'removeUnowned' });
