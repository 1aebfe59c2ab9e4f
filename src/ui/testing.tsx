import { NavigationContext, NavigationRouteContext, PreventRemoveContext } from '@react-navigation/core';
import axe from 'axe-core';
import type { ComponentProps, ComponentType } from 'react';
import { expect, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import './theme.css';
import { i18n, textsReady } from '../core/i18n/i18n.ts';
import english from '../locales/en.json' with { type: 'json' };

/** Stands for the navigation of every screen that `showScreen` renders. */
export const navigation = {
  navigate: vi.fn(),
  replace: vi.fn(),
  reset: vi.fn(),
  goBack: vi.fn(),
  canGoBack: vi.fn(),
  isFocused: () => true,
  addListener: () => () => {},
};

const nothingUnsaved = { preventedRoutes: {}, setPreventRemove() {}, notifyPreventRemove() {} };

export async function showScreen<Route>(Screen: ComponentType<{ route: Route }>, route: Route) {
  await textsReady();
  return render(
    <NavigationContext value={navigation as unknown as ComponentProps<typeof NavigationContext>['value']}>
      <PreventRemoveContext value={nothingUnsaved}>
        <NavigationRouteContext value={{ key: 'screen', name: 'screen' }}>
          <Screen route={route} />
        </NavigationRouteContext>
      </PreventRemoveContext>
    </NavigationContext>,
  );
}

const twice = (texts: object): object =>
  Object.fromEntries(
    Object.entries(texts).map(([name, text]) => [name, typeof text === 'string' ? `${text} ${text}` : twice(text)]),
  );

/** What an automatic accessibility check finds on the page, a line each. */
export async function findBarriers(): Promise<string[]> {
  const { violations } = await axe.run(document.body, { resultTypes: ['violations'] });
  return violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' ')}`);
}

/** What is rendered can be used by everybody on a small phone, with large and with long texts. */
export async function expectForEverybody() {
  i18n.addResourceBundle('eo', 'translation', twice(english));
  await page.viewport(360, 740);
  for (const { size, language } of [
    { size: '100%', language: 'en' },
    { size: '200%', language: 'en' },
    { size: '100%', language: 'eo' },
  ]) {
    document.documentElement.style.fontSize = size;
    await i18n.changeLanguage(language);
    expect(await findBarriers()).toEqual([]);
    expect(document.documentElement.scrollWidth).toBe(innerWidth);
  }
  document.documentElement.style.fontSize = '';
  await i18n.changeLanguage('en');
}
