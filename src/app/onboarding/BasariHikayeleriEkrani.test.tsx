import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { i18n } from '../../core/i18n/i18n.ts';
import { saveStory } from '../../core/records/social/stories.ts';
import { phone } from '../../phone/index.ts';
import { faultyStore, keyInTest, memoryStore, phoneIsFull } from '../../phone/testing.ts';
import { showScreen } from '../../ui/testing.tsx';
import BasariHikayeleriEkrani from './BasariHikayeleriEkrani.tsx';

const alert = vi.fn().mockResolvedValue(undefined);
beforeEach(() => {
  phone.store = memoryStore();
  phone.dialogs = { alert };
  alert.mockClear();
});

const ratings = async () =>
  JSON.parse((await phone.store.get(keyInTest('VE_EXIT_RATINGS'))) ?? '[]') as { rating: number }[];
const save = page.getByRole('button', { name: 'Save rating' });

test('the sample speaks the language of the screen, a member’s story stays as it was written', async () => {
  const written = { userId: '0', userName: 'Ayşe', title: '6 haftada ritmimi topladim!', story: 'Su.', rating: 4 };
  await saveStory(written);
  await showScreen(BasariHikayeleriEkrani, {});
  await expect.element(page.getByText('I rebuilt my rhythm in 6 weeks')).toBeVisible();
  await expect.element(page.getByText(written.title)).toBeVisible();
  await expect.element(page.getByText('Sample story • Deniz • 5/5 • Mar 12, 2026')).toBeVisible();
  await i18n.changeLanguage('el');
  await expect.element(page.getByText(/ • Deniz • 5\/5 • 12 Μαρ 2026/)).toBeVisible();
  await i18n.changeLanguage('en');
});

test('stars are given by keyboard, and each save is one rating', async () => {
  await showScreen(BasariHikayeleriEkrani, {});
  (page.getByRole('button', { name: '4 / 5' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('button', { name: '4 / 5' })).toHaveAttribute('aria-pressed', 'true');
  for (let taps = 0; taps < 3; taps += 1) (save.element() as HTMLElement).click();
  await expect.poll(() => alert.mock.calls).toEqual([['Rating saved', 'You rated the app 4 stars.']]);
  expect(await ratings()).toMatchObject([{ userId: '0', rating: 4 }]);
});

test('a rating that cannot be stored is not told as given', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  await showScreen(BasariHikayeleriEkrani, {});
  phone.store = faultyStore((operation) => (operation === 'write' ? phoneIsFull() : undefined));
  await save.click();
  await expect.poll(() => alert.mock.calls.map(([title]) => title)).toEqual(['Rating could not be saved']);
  await expect.element(save).toBeEnabled();
});
