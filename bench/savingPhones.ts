import { Agent, request } from 'node:http';
import { parentPort, workerData } from 'node:worker_threads';

// Fifty phones, each sending its next save when the last one is answered. They have a thread of their own and the
// leanest of clients, or the server would seem to need the time that they do. Tells how long each save took.

const { url, id, token } = workerData as { url: string; id: string; token: string };
const agent = new Agent({ keepAlive: true, maxSockets: 50 });
const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' };

function save(key: string) {
  const meal = { id: key, kind: 'food', title: 'Çorba', amountLabel: '1', calories: 90, waterGlasses: 0 };
  const body = JSON.stringify({ ...meal, userId: id, createdAt: new Date().toISOString() });
  const start = performance.now();
  return new Promise<number>((resolve, reject) => {
    request(`${url}/endpoints/consumption.php?action=save`, { method: 'POST', headers, agent }, (reply) => {
      reply.setEncoding('utf8').on('data', (text) => {
        if (text === '{"success":true}') resolve(performance.now() - start);
        else reject(new Error(`not saved: ${text}`));
      });
    })
      .on('error', reject)
      .end(body);
  });
}

const saveAll = (round: string) =>
  Promise.all(
    Array.from({ length: 50 }, async (_, phone) => {
      const times: number[] = [];
      for (let i = 0; i < 20; i += 1) times.push(await save(`${round}-${phone}-${i}`));
      return times;
    }),
  );
await saveAll('to warm up');
parentPort?.postMessage((await saveAll('measured')).flat());
agent.destroy();
