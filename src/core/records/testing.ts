import { vi } from 'vitest';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import type { NewReading } from './daily/healthMetrics.ts';
import type { NewMeal } from './nutrition/consumptionLog.ts';

export const aReading = (reading: Partial<NewReading> = {}): NewReading => ({
  userId: '7',
  metric: 'steps',
  value: 3000,
  unit: 'step',
  source: 'device_steps',
  ...reading,
});

export const aMeal = (meal: Partial<NewMeal> = {}): NewMeal => ({
  userId: '7',
  kind: 'food',
  title: 'Mercimek çorbası',
  amountLabel: '350 kcal',
  calories: 350,
  waterGlasses: 0,
  ...meal,
});

export interface SentCall {
  /** Path and query. */
  path: string;
  body: Record<string, unknown>;
}

/** A new phone without a network. */
export function startOffline(): void {
  phone.store = memoryStore();
  phone.network = { ...phone.network, isConnected: async () => false };
  vi.stubGlobal('fetch', async () => Promise.reject(new TypeError('offline')));
}

/**
 * A backend that keeps what it is sent. It answers each call whose path contains a text of the table with what stands
 * there, a number being a status and a text a page, and all others with success. The test names its address before the app's modules
 * load: `vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }))`
 */
export function startBackend(answers: Record<string, unknown> = {}): SentCall[] {
  const sent: SentCall[] = [];
  phone.network = { ...phone.network, isConnected: async () => true };
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    const path = address.replace('https://velmora.test', '');
    sent.push({ path, body: JSON.parse(String(init.body ?? '{}')) });
    const answer = Object.entries(answers).find(([part]) => path.includes(part))?.[1] ?? { success: true };
    if (answer === 200) return Response.json({ success: true });
    if (typeof answer === 'string') return new Response(answer);
    return typeof answer === 'number' ? new Response('', { status: answer }) : Response.json(answer);
  });
  return sent;
}
