import { createDecipheriv, createECDH, hkdfSync, randomBytes, randomUUID } from 'node:crypto';
import type { IncomingHttpHeaders } from 'node:http';
import { startOutsideService } from './outsideService.ts';

/** A push service: keeps what it is sent, and answers as the last part of the address says. */
export async function startPushService() {
  const received: { path: string; headers: IncomingHttpHeaders; body: Buffer }[] = [];
  const { url: pushStandIn, stop } = await startOutsideService(({ url: path = '', headers }, body, reply) => {
    received.push({ path, headers, body });
    reply.writeHead(Number(path.split('/').at(-1))).end();
  });

  /** A phone that is subscribed and can read what it gets. */
  function aSubscription(answer = 201) {
    const keys = createECDH('prime256v1');
    const p256dh = keys.generateKeys();
    const auth = randomBytes(16);
    const path = `/${randomUUID()}/${answer}`;
    const pushToken = JSON.stringify({
      endpoint: pushStandIn + path,
      expirationTime: null,
      keys: { p256dh: p256dh.toString('base64url'), auth: auth.toString('base64url') },
    });
    /** As a browser does (RFC 8291). */
    function read(body: Buffer) {
      const [salt, sender] = [body.subarray(0, 16), body.subarray(21, 86)];
      const derive = (secret: Buffer, salt: Buffer, info: Buffer | string, length: number) =>
        Buffer.from(hkdfSync('sha256', secret, salt, info, length));
      const info = Buffer.concat([Buffer.from('WebPush: info\0'), p256dh, sender]);
      const secret = derive(keys.computeSecret(sender), auth, info, 32);
      const key = derive(secret, salt, 'Content-Encoding: aes128gcm\0', 16);
      const decipher = createDecipheriv('aes-128-gcm', key, derive(secret, salt, 'Content-Encoding: nonce\0', 12));
      decipher.setAuthTag(body.subarray(-16));
      const text = Buffer.concat([decipher.update(body.subarray(86, -16)), decipher.final()]);
      return JSON.parse(text.toString('utf8', 0, text.lastIndexOf(2))); // the rest is padding
    }
    const messages = () => received.filter((each) => each.path === path).map(({ body }) => read(body));
    return { pushToken, path, messages };
  }

  return { pushStandIn, received, aSubscription, stop };
}
