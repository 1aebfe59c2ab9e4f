import { browserPhone } from './browser/index.ts';
import type { Phone } from './contract.ts';
import { start } from './start.ts';

export { STORAGE_FULL_EVENT } from './browser/database.ts';
export type * from './contract.ts';
export { MissingFile } from './MissingFile.ts';
export { needsNewVersion } from './newVersion.ts';
export { endedOrWaiting, untilFetched } from './untilFetched.ts';

declare global {
  /** Modules handed in by a native shell or a test, set before the app's first script. */
  var velmoraPhone: Partial<Phone> | undefined;
}

/** The only door to sensors, camera, files, speech, notices and stored data. Call a module's method on the module. */
export const phone: Phone = { ...browserPhone, ...globalThis.velmoraPhone };

/** Call it before the first module that asks for `getConstantsMap()` loads. Only the very first start waits for the server. */
export const startPhone = (onConfig = () => {}) => start(phone, onConfig);
