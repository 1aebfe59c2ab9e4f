export interface Place {
  latitude: number;
  longitude: number;
}

const EARTH_RADIUS_M = 6_371_000;

export const toRadians = (degrees: number) => (degrees * Math.PI) / 180;

/** Haversine distance in metres. */
export function distanceBetween(a: Place, b: Place): number {
  const north = Math.sin(toRadians(b.latitude - a.latitude) / 2);
  const east = Math.sin(toRadians(b.longitude - a.longitude) / 2);
  const h = north ** 2 + Math.cos(toRadians(a.latitude)) * Math.cos(toRadians(b.latitude)) * east ** 2;
  return EARTH_RADIUS_M * 2 * Math.atan2(Math.sqrt(h), Math.sqrt(1 - h));
}

export const interpolatePoint = (a: Place, b: Place, fraction: number): Place => ({
  latitude: a.latitude + (b.latitude - a.latitude) * fraction,
  longitude: a.longitude + (b.longitude - a.longitude) * fraction,
});

export const placeToText = ({ latitude, longitude }: Place) => `${latitude},${longitude}`;
