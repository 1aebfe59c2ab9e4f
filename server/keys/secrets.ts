import { createCipheriv, createDecipheriv, createHmac, hkdfSync, randomBytes } from 'node:crypto';
import { BadSetting, type Settings } from '../settings.ts';
import { keptFile } from './keptFile.ts';

export type Secrets = ReturnType<typeof readSecrets>;

/** Protects codes and the mail server's password in the database: without the secret key they cannot be read. */
export function readSecrets({ dataFolder, secretKey }: Pick<Settings, 'dataFolder' | 'secretKey'>) {
  const secret = Buffer.from(
    secretKey ?? keptFile(dataFolder, 'secret-key', () => randomBytes(32).toString('base64url')),
    'base64url',
  );
  if (secret.length < 32) throw new BadSetting('SECRET_KEY must be at least 32 random bytes in base64.');
  const keyFor = (use: string) => Buffer.from(hkdfSync('sha256', secret, '', use, 32));
  const hashKey = keyFor('hash');
  const sealKey = keyFor('seal');
  return {
    /** An HMAC, for what is only compared, such as a code of six digits. */
    hash: (text: string) => createHmac('sha256', hashKey).update(text).digest('base64url'),
    /** Encrypts what has to be read again. */
    seal(text: string): string {
      const nonce = randomBytes(12);
      const cipher = createCipheriv('aes-256-gcm', sealKey, nonce);
      return Buffer.concat([nonce, cipher.update(text, 'utf8'), cipher.final(), cipher.getAuthTag()]).toString(
        'base64url',
      );
    },
    open(sealed: string): string {
      const bytes = Buffer.from(sealed, 'base64url');
      const cipher = createDecipheriv('aes-256-gcm', sealKey, bytes.subarray(0, 12)).setAuthTag(bytes.subarray(-16));
      return Buffer.concat([cipher.update(bytes.subarray(12, -16)), cipher.final()]).toString('utf8');
    },
  };
}
