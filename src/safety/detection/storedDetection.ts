import { DETECTION_MODE_KEY, DETECTION_ON_KEY, sensitivityKey } from '../../core/records/safety/keys.ts';
import { getCurrentUser } from '../../core/session/session.ts';
import { phone, type StoredKey } from '../../phone/index.ts';
import { logErrors } from '../../shared/async.ts';
import { type DetectionMode, normalizeSensitivity } from './thresholds.ts';

const read = (key: StoredKey) => phone.store.get(key).catch(() => null);
export const NOT_STORED = '[DusmeTrace] not stored:';

/** The mode in which detection was left on, null for off; undefined when the store does not answer. */
export async function readMode(): Promise<DetectionMode | null | undefined> {
  await getCurrentUser(); // gives the stored values to their owner
  const stored = await logErrors('[DusmeTrace] not read:', phone.store.getMany([DETECTION_ON_KEY, DETECTION_MODE_KEY]));
  if (!stored) return undefined;
  const [isOn, mode] = stored;
  if (isOn !== '1') return null;
  return mode === 'activity' || mode === 'jump' ? mode : 'manual';
}

export const aktiflikKaynagiGetir = async () => (await readMode()) ?? 'manual';

/** Null stands for off. */
export const storeMode = (mode: DetectionMode | null) =>
  mode
    ? phone.store.setMany([
        [DETECTION_ON_KEY, '1'],
        [DETECTION_MODE_KEY, mode],
      ])
    : phone.store.removeMany([DETECTION_ON_KEY, DETECTION_MODE_KEY]);

export const loadSensitivityPreference = async () =>
  normalizeSensitivity(await read(sensitivityKey((await getCurrentUser()).id)));

export const storeSensitivity = async (value: number) =>
  logErrors(NOT_STORED, phone.store.set(sensitivityKey((await getCurrentUser()).id), String(value)));
