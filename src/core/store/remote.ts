import { phone } from '../../phone/index.ts';
import { hasConfiguredApiUrl } from '../config/config.ts';

/** Whether it makes sense to ask the backend now: only a clear "connected" opens the gate. */
export async function canUseRemoteData(): Promise<boolean> {
  if (!hasConfiguredApiUrl()) return false;
  try {
    return (await phone.network.isConnected()) === true;
  } catch {
    return false;
  }
}
