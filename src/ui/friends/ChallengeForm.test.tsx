import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { phone } from '../../phone/index.ts';
import { showScreen } from '../testing.tsx';
import { ChallengeForm } from './ChallengeForm.tsx';

afterEach(() => vi.useRealTimers());

test('times that nobody has picked move on with the clock', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 9, 10) });
  const onCreate = vi.fn().mockResolvedValue(false);
  const onChange = vi.spyOn(phone.appState, 'onChange');
  await showScreen(() => <ChallengeForm onCreate={onCreate} />, {});
  await expect.element(page.getByRole('button', { name: /11:00/ })).toBeVisible();

  vi.setSystemTime(new Date(2026, 4, 9, 13));
  for (const [listener] of onChange.mock.calls) listener('active');
  await expect.element(page.getByRole('button', { name: /14:00/ })).toBeVisible();
  await page.getByRole('button', { name: 'Add Challenge for Friends' }).click();
  expect(onCreate.mock.lastCall?.[0]).toMatchObject({ start: '2026-05-09 14:00', end: '2026-05-09 15:00' });
});

test('a start does not move past the end that the user has picked', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 9, 10) });
  const onCreate = vi.fn().mockResolvedValue(false);
  const onChange = vi.spyOn(phone.appState, 'onChange');
  await showScreen(() => <ChallengeForm onCreate={onCreate} />, {});
  await page.getByRole('button', { name: /^End/ }).click();
  await page.getByRole('button', { name: 'Select' }).click();

  vi.setSystemTime(new Date(2026, 4, 9, 11, 30));
  for (const [listener] of onChange.mock.calls) listener('active');
  await page.getByRole('button', { name: 'Add Challenge for Friends' }).click();
  expect(onCreate.mock.lastCall?.[0]).toMatchObject({ start: '2026-05-09 11:00', end: '2026-05-09 12:00' });
});
