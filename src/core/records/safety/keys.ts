import { declareKey } from '../../store/declarations.ts';

export const EMERGENCY_QUEUE_KEY = declareKey({ key: 'emergencyQueue', atAccountChange: 'removeUnowned' });
