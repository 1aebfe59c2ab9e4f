/*
 * Runs the first screen in a browser page and checks what a visitor meets there: the ways in, the
 * tiles and the demo start. The tests open it through one helper that puts in a fresh memory store
 * and waits for the tiles, so what follows works on a complete page.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { i18n } from '../../core/i18n/i18n.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { expectForEverybody, navigation, showScreen } from '../../ui/testing.tsx';
import IlkEkran from './IlkEkran.tsx';

const tiles = () => page.getByRole('listitem').getByRole('button').elements();

/**
 * The store goes in before the screen is shown, because the screen reads the session as it mounts.
 * The 17 is the length of INTRO_QUICK_LINKS and changes with it.
 */
async function openFirstScreen() {
  phone.store = memoryStore();
  await showScreen(IlkEkran, {});
  await expect.poll(tiles).toHaveLength(17);
}

test('everybody can use it, on a small phone, with large and with long texts', async () => {
  await openFirstScreen();
  await expectForEverybody();
});

test.each([
  { size: '100%', height: 740 },
  { size: '150%', height: 740 },
  { size: '100%', height: 480 },
])('the ways in are in sight with text of $size on a screen of $height px', async ({ size, height }) => {
  await page.viewport(360, height);
  document.documentElement.style.fontSize = size;
  await openFirstScreen();
  for (const name of ['Login', 'Sign Up', 'Start Demo']) {
    await expect.element(page.getByRole('button', { name })).toBeInViewport({ ratio: 1 });
  }
  // Takes the inline size away again, since the tests share one document.
  document.documentElement.style.fontSize = '';
});

test('the tiles follow the language, in order and in what they open', async () => {
  await openFirstScreen();
  // The label is made to sort first. Its link is tenth in INTRO_QUICK_LINKS, so seeing it in front
  // proves that the translated text decides the order.
  i18n.addResource('xx', 'translation', 'onboarding.waterRace', 'Aaa race');
  await i18n.changeLanguage('xx');
  await expect.poll(() => tiles()[0]?.textContent).toContain('Aaa race');

  await page.getByRole('button', { name: 'Aaa race' }).click();
  expect(navigation.navigate).toHaveBeenLastCalledWith('TanitimEkrani', { title: 'Aaa race', featureKey: 'SuYarisi' });
  await i18n.changeLanguage('en');
});

test('one tap starts the demo once', async () => {
  await openFirstScreen();
  await page.getByRole('button', { name: 'Start Demo' }).dblClick();
  await expect.poll(() => navigation.replace.mock.calls).toHaveLength(1);
  expect(navigation.replace.mock.calls[0]?.[0]).toBe('AnaSayfaCanliEntegre');
});
