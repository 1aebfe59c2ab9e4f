import { createECDH, randomBytes } from 'node:crypto';
import { BadSetting, type Settings } from '../settings.ts';
import { keptFile } from './keptFile.ts';

export interface PushKeys {
  publicKey: string;
  privateKey: string;
}

/** The key pair by which push services know this server. It must outlive restarts, or every subscription is void. */
export function readPushKeys({
  dataFolder,
  pushPrivateKey,
}: Pick<Settings, 'dataFolder' | 'pushPrivateKey'>): PushKeys {
  if (!pushPrivateKey) {
    return JSON.parse(keptFile(dataFolder, 'push-keys.json', () => JSON.stringify(pairOf(randomBytes(32)))));
  }
  const privateKey = Buffer.from(pushPrivateKey, 'base64url');
  if (privateKey.length !== 32) throw new BadSetting('PUSH_PRIVATE_KEY must be 32 random bytes in base64.');
  return pairOf(privateKey);
}

/** In the form of Web Push: the uncompressed point and the number, both base64url. */
function pairOf(privateKey: Buffer): PushKeys {
  const curve = createECDH('prime256v1');
  curve.setPrivateKey(privateKey);
  return { publicKey: curve.getPublicKey('base64url'), privateKey: privateKey.toString('base64url') };
}
