import { generateKeyPairSync } from 'node:crypto';
import { keptFile } from './keptFile.ts';

export interface PushKeys {
  publicKey: string;
  privateKey: string;
}

/** The key pair by which push services know this server. It must outlive restarts, or every subscription is void. */
export const readPushKeys = (dataFolder: string): PushKeys =>
  JSON.parse(keptFile(dataFolder, 'push-keys.json', () => JSON.stringify(makeKeys())));

/** In the form of Web Push: the uncompressed point and the number, both base64url. */
function makeKeys(): PushKeys {
  const { x, y, d } = generateKeyPairSync('ec', { namedCurve: 'P-256' }).privateKey.export({ format: 'jwk' });
  const bytes = (part = '') => Buffer.from(part, 'base64url');
  return {
    publicKey: Buffer.concat([Buffer.from([4]), bytes(x), bytes(y)]).toString('base64url'),
    privateKey: d ?? '',
  };
}
