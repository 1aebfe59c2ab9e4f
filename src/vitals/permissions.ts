import { type PermissionName, phone } from '../phone/index.ts';
import { logErrors } from '../shared/async.ts';

/** Asks at once for those that the system knows. True when all are granted; a failed request is a refusal. */
export async function requestPermissions(names: PermissionName[], warning: string): Promise<boolean> {
  const known = phone.os === 'android' ? names.filter((name) => phone.permissions.isDefined(name)) : [];
  if (known.length === 0) return true;
  const answers = await logErrors(warning, phone.permissions.requestMany(known));
  return known.every((name) => answers?.[name] === 'granted');
}
