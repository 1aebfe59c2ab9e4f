import { LAST_LOCATION_KEY } from '../../core/records/safety/keys.ts';
import { getCurrentUser } from '../../core/session/session.ts';
import { type Fix, phone } from '../../phone/index.ts';
import { type Clock, within } from '../clock.ts';
import { ownedValue } from '../keptValue.ts';
import { hasEmergencyLocationPermission } from './permissions.ts';

export interface EmergencyLocation {
  lat: number;
  lon: number;
  /** Metres; 0 when unknown. */
  accuracy: number;
  /** Epoch ms. */
  capturedAt: number;
}

const FRESH_MS = 15_000;
const ATTEMPT_MS = 2500;

function toLocation(fix: Fix | null | undefined, now: number): EmergencyLocation | null {
  // `Number` would read null as 0, a place in the Atlantic.
  const [lat, lon] = [Number.parseFloat(String(fix?.latitude)), Number.parseFloat(String(fix?.longitude))];
  if (!fix || !Number.isFinite(lat) || !Number.isFinite(lon)) return null;
  return { lat, lon, accuracy: Number(fix.accuracy) || 0, capturedAt: Math.min(now, fix.capturedAt ?? now) };
}

/** Keeps the position for the emergency message. */
export class EmergencyLocator {
  private readonly stored = ownedValue<EmergencyLocation>(LAST_LOCATION_KEY);
  private warming: Promise<EmergencyLocation | null> | undefined;
  private readonly clock: Clock;

  constructor(clock: Clock) {
    this.clock = clock;
  }

  /** A fresh position, else the user's stored one of any age, else null. Takes at most 5 s and never rejects. */
  warmEmergencyLocation = (): Promise<EmergencyLocation | null> => {
    this.warming ??= this.locate().finally(() => {
      this.warming = undefined;
    });
    return this.warming;
  };

  private async locate(): Promise<EmergencyLocation | null> {
    const { id } = await getCurrentUser();
    const stored = await this.stored.read(id);
    if (stored && Math.abs(this.clock.now() - stored.capturedAt) < FRESH_MS) return stored;
    if (!(await hasEmergencyLocationPermission())) return stored;
    for (const method of ['getCurrentLocation', 'getLastKnownLocation'] as const) {
      const fix = await within(this.clock, ATTEMPT_MS, null, () => phone.VelmoraLocation?.[method]?.());
      const location = toLocation(fix, this.clock.now());
      if (!location || (fix?.capturedAt && stored && location.capturedAt < stored.capturedAt)) continue;
      await this.stored.write(location, id);
      return location;
    }
    return stored;
  }
}
