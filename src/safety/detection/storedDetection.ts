import { DETECTION_MODE_KEY, DETECTION_ON_KEY, sensitivityKey } from '../../core/records/safety/keys.ts';
import { getCurrentUser } from '../../core/session/session.ts';
import { phone, type StoredKey } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { type DetectionMode, normalizeSensitivity } from './thresholds.ts';

const read = (key: StoredKey) => phone.store.get(key).catch(() => null);
const NOT_STORED = '[DusmeTrace] not stored:';

/** Whether detection was left on. It may not be running: `aktifMi` tells that. */
export const aktiflikGetir = async () => (await read(DETECTION_ON_KEY)) === '1';

export async function aktiflikKaynagiGetir(): Promise<DetectionMode> {
  const mode = await read(DETECTION_MODE_KEY);
  return mode === 'activity' || mode === 'jump' ? mode : 'manual';
}

/** Null stands for off. */
export const storeMode = (mode: DetectionMode | null) =>
  logErrors(
    NOT_STORED,
    mode
      ? phone.store.setMany([
          [DETECTION_ON_KEY, '1'],
          [DETECTION_MODE_KEY, mode],
        ])
      : phone.store.removeMany([DETECTION_ON_KEY, DETECTION_MODE_KEY]),
  );

export const loadSensitivityPreference = async () =>
  normalizeSensitivity(await read(sensitivityKey((await getCurrentUser()).id)));

export const storeSensitivity = async (value: number) =>
  logErrors(NOT_STORED, phone.store.set(sensitivityKey((await getCurrentUser()).id), String(value)));
