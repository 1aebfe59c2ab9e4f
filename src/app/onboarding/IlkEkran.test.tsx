import { NavigationContext } from '@react-navigation/core';
import axe from 'axe-core';
import type { ComponentProps } from 'react';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../../ui/theme.css';
import { i18n } from '../../core/i18n/i18n.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import IlkEkran from './IlkEkran.tsx';

type Navigation = ComponentProps<typeof NavigationContext>['value'];

const navigate = vi.fn();
const replace = vi.fn();

const tiles = () => page.getByRole('listitem').getByRole('button').elements();

async function openFirstScreen() {
  phone.store = memoryStore();
  await render(
    <NavigationContext value={{ navigate, replace } as unknown as Navigation}>
      <IlkEkran />
    </NavigationContext>,
  );
  await expect.poll(tiles).toHaveLength(17);
}

test('can be read by everybody, at normal and at double text size', async () => {
  await openFirstScreen();
  for (const size of ['100%', '200%']) {
    document.documentElement.style.fontSize = size;
    const { violations } = await axe.run(document.body, { resultTypes: ['violations'] });
    expect(violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' ')}`)).toEqual([]);
    expect(document.documentElement.scrollWidth).toBe(innerWidth);
  }
  document.documentElement.style.fontSize = '';
});

test('the tiles follow the language, in order and in what they open', async () => {
  await openFirstScreen();
  i18n.addResource('xx', 'translation', 'onboarding.waterRace', 'Aaa race');
  await i18n.changeLanguage('xx');
  await expect.poll(() => tiles()[0]?.textContent).toContain('Aaa race');

  await page.getByRole('button', { name: 'Aaa race' }).click();
  expect(navigate).toHaveBeenLastCalledWith('TanitimEkrani', { title: 'Aaa race', featureKey: 'SuYarisi' });
  await i18n.changeLanguage('en');
});

test('one tap starts the demo once', async () => {
  await openFirstScreen();
  await page.getByRole('button', { name: 'Start Demo' }).dblClick();
  await expect.poll(() => replace.mock.calls).toHaveLength(1);
  expect(replace.mock.calls[0]?.[0]).toBe('AnaSayfaCanliEntegre');
});
