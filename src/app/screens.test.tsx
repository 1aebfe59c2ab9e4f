/*
 * Renders whole screens in a real browser and checks that they are accessible, that the feature
 * previews match the links of the first screen, and that the way back respects the navigation
 * history. The screens run on an in-memory store and a mocked navigation object.
 */
import type { ComponentType } from 'react';
import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { i18n } from '../core/i18n/i18n.ts';
import { phone } from '../phone/index.ts';
import { memoryStore } from '../phone/memoryStore.ts';
import { expectForEverybody, findBarriers, navigation, showScreen } from '../ui/testing.tsx';
import BasariHikayeleriEkrani from './onboarding/BasariHikayeleriEkrani.tsx';
import { FEATURE_PREVIEW_CONTENT } from './onboarding/featurePreviews.ts';
import { INTRO_QUICK_LINKS } from './onboarding/introQuickLinks.ts';
import TanitimEkrani from './onboarding/TanitimEkrani.tsx';
import Welcome from './onboarding/Welcome.tsx';
import AyarlarEkrani from './settings/AyarlarEkrani.tsx';
import DilSecici from './settings/DilSecici.tsx';
import AnaSayfaEkrani from './shell/AnaSayfaEkrani.tsx';

// A new store for each test, so that nothing one test saves can change what the next one shows.
beforeEach(() => {
  phone.store = memoryStore();
});

// The text fills `%s` in the test's name. No parameters are passed, which is why the preview
// screen appears here as that of an unknown feature.
test.each<[string, ComponentType<{ route: object }>]>([
  ['settings', AyarlarEkrani],
  ['languages', DilSecici],
  ['greeting', Welcome],
  ['entry hub', AnaSayfaEkrani],
  ['stories', BasariHikayeleriEkrani],
  ['preview of an unknown feature', TanitimEkrani],
])('%s: everybody can use it, on a small phone, with large and with long texts', async (_, Screen) => {
  await showScreen(Screen, {});
  await expect.element(page.getByRole('heading').first()).toBeVisible();
  await expectForEverybody();
});

// Exactly one link may lack preview content. A further link without content fails here, and so
// does giving `SuTakip` its own content without changing this list.
test('each feature of the first screen has its own preview, in colours that can be read', async () => {
  const unknown = INTRO_QUICK_LINKS.filter(({ featureKey }) => !FEATURE_PREVIEW_CONTENT.has(featureKey));
  expect(unknown.map(({ featureKey }) => featureKey)).toEqual(['SuTakip']);
  for (const { featureKey, labelKey } of INTRO_QUICK_LINKS) {
    const title = i18n.t(labelKey);
    const { unmount } = await showScreen(TanitimEkrani, { params: { title, featureKey } });
    await expect.element(page.getByRole('heading', { name: title, exact: true })).toBeVisible();
    expect(await findBarriers()).toEqual([]);
    await unmount();
  }
});

// The order matters because calls are counted across both rounds: 0 after the round without
// history, then 1. With `true` first, the second round would still find 1.
test('the way back leads back, if there is one', async () => {
  await showScreen(TanitimEkrani, {});
  for (const canGoBack of [false, true]) {
    navigation.canGoBack.mockReturnValue(canGoBack);
    await page.getByRole('button', { name: 'Back to List' }).click();
    expect(navigation.goBack).toHaveBeenCalledTimes(canGoBack ? 1 : 0);
  }
});
