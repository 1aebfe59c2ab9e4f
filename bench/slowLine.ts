/*
 * Relays TCP bytes between phones and a local server, holding requests back by a fixed delay and
 * sending answers through one queue for all connections.
 */
import { type AddressInfo, connect, createServer, type Socket } from 'node:net';
import { setTimeout as pause } from 'node:timers/promises';

const DELAY_MS = 400;
const BYTES_PER_MS = 50; // 400 kbit/s
const PACKET = 1400;

/** A poor mobile line to a local server: each request is late, and all answers share the bandwidth. */
export async function startSlowLine(url: string) {
  const open = new Set<Socket>();
  let isCut = false;
  let freeAt = 0; // a busy machine's late timers do not slow the line
  let sending: Promise<unknown> = Promise.resolve();

  const line = createServer((phone) => {
    if (isCut) return phone.destroy();
    const server = connect(Number(new URL(url).port), 'localhost');
    for (const end of [phone, server]) {
      open.add(end);
      // Without a listener an error event would end the process; the close that follows does the
      // clean-up.
      end.on('error', () => {});
      end.on('close', () => {
        open.delete(end);
        phone.destroy();
        server.destroy();
      });
    }
    phone.on('data', async (request) => {
      await pause(DELAY_MS);
      server.write(request);
    });
    server.on('data', (answer) => {
      for (let at = 0; at < answer.length; at += PACKET) {
        const packet = answer.subarray(at, at + PACKET);
        sending = sending.then(async () => {
          // 1400 bytes take 28 ms: if the line is free at 1000 and it is now 990, the packet is
          // due at 1028 and a full one after it at 1056.
          freeAt = Math.max(freeAt, performance.now()) + packet.length / BYTES_PER_MS;
          await pause(freeAt - performance.now());
          phone.write(packet);
        });
      }
    });
  });
  await new Promise<void>((resolve) => line.listen(0, 'localhost', resolve));
  return {
    url: `http://localhost:${(line.address() as AddressInfo).port}`,
    async cut(ms: number) {
      // Set first, so that phones which reconnect during the cut are dropped too.
      isCut = true;
      for (const end of open) end.destroy();
      await pause(ms);
      isCut = false;
    },
    close: () => line.close(),
  };
}
