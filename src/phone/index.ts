import { browserPhone } from './browser/index.ts';
import type { Phone } from './contract.ts';

export type * from './contract.ts';
export { startPhone } from './start.ts';

declare global {
  /** Modules handed in by a native shell or a test, set before the app's first script. */
  var velmoraPhone: Partial<Phone> | undefined;
}

/** The only door to sensors, camera, files, speech, notices and stored data. Call a module's method on the module. */
export const phone: Phone = { ...browserPhone, ...globalThis.velmoraPhone };
