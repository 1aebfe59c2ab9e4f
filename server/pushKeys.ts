import { generateKeyPairSync } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

export interface PushKeys {
  publicKey: string;
  privateKey: string;
}

/** The key pair by which push services know this server. It must outlive restarts, or every subscription is void. */
export function readPushKeys(dataFolder: string): PushKeys {
  const file = join(dataFolder, 'push-keys.json');
  try {
    writeFileSync(file, JSON.stringify(makeKeys()), { flag: 'wx', mode: 0o600 });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
  }
  return JSON.parse(readFileSync(file, 'utf8'));
}

/** In the form of Web Push: the uncompressed point and the number, both base64url. */
function makeKeys(): PushKeys {
  const { x, y, d } = generateKeyPairSync('ec', { namedCurve: 'P-256' }).privateKey.export({ format: 'jwk' });
  const bytes = (part = '') => Buffer.from(part, 'base64url');
  return {
    publicKey: Buffer.concat([Buffer.from([4]), bytes(x), bytes(y)]).toString('base64url'),
    privateKey: d ?? '',
  };
}
