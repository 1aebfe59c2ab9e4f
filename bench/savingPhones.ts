import { parentPort, workerData } from 'node:worker_threads';

// Fifty phones, each sending its next save when the last one is answered: on a thread of their own, as phones are not
// run by the server. Tells how long each save took.

const { url, id, token } = workerData as { url: string; id: string; token: string };
const headers = { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' };

async function save(key: string) {
  const meal = { id: key, kind: 'food', title: 'Çorba', amountLabel: '1', calories: 90, waterGlasses: 0 };
  const body = JSON.stringify({ ...meal, userId: id, createdAt: new Date().toISOString() });
  const start = performance.now();
  const reply = await fetch(`${url}/endpoints/consumption.php?action=save`, { method: 'POST', headers, body });
  const { success } = (await reply.json()) as { success: boolean };
  if (!success) throw new Error('not saved');
  return performance.now() - start;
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
