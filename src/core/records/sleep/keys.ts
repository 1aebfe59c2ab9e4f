/*
 * Declares two storage keys for sleep data, each with its own rule for an account change.
 */
import { declareKey } from '../../store/declarations.ts';
import { ownOrAdoptedRows } from '../../store/owners.ts';

export const SLEEP_SESSIONS_KEY = declareKey({ key: 'VE_SLEEP_SESSIONS', atAccountChange: ownOrAdoptedRows });
export const SLEEP_DRAFT_KEY = declareKey({ key: 'VE_SLEEP_SESSION_DRAFT', atAccountChange: 'removeForeign' });
