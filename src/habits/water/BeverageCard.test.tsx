import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { showScreen } from '../../ui/testing.tsx';
import { BeverageCard } from './BeverageCard.tsx';

test('a drink added while the list is being read stays counted', async () => {
  // The last of the three reads with which the list opens ends late.
  const late = Promise.withResolvers<void>();
  const store = memoryStore();
  let reads = 0;
  phone.store = {
    ...store,
    async get(key) {
      const value = await store.get(key);
      if (key === 'waterHiddenBeverages:day' && ++reads === 3) await late.promise;
      return value;
    },
  };
  await showScreen(() => <BeverageCard userId="0" />, {});
  await expect.poll(() => reads).toBe(3);
  await page.getByRole('button', { name: 'Add: Americano' }).click();
  const count = page.getByRole('status');
  await expect.element(count).toHaveTextContent('1');
  late.resolve();
  for (let frame = 0; frame < 5; frame += 1) await new Promise(requestAnimationFrame);
  await expect.element(count).toHaveTextContent('1');
});
