/*
 * Gives the app a random id, made at the first request and then kept in the local settings, and
 * its version from the package.
 */
import { version } from '../../../package.json';
import type { Device } from '../contract.ts';
import { readSetting, writeSetting } from './localSettings.ts';

export const device: Device = {
  async uniqueId() {
    const known = readSetting('device-id');
    if (known) return known;
    // randomUUID is missing over plain http
    const id = [...crypto.getRandomValues(new Uint8Array(16))]
      .map((byte) => byte.toString(16).padStart(2, '0'))
      .join('');
    // Padding turns 7 into '07', so 16 bytes make 32 digits.
    writeSetting('device-id', id);
    return id;
  },
  appVersion: () => version,
};
