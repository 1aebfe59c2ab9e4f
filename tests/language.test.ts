import { expect, navigationOf, openRoute, shown, startDemo, test } from './journey.ts';
import { isUntranslated, readableTexts, speakPseudoLanguage } from './pseudoLanguage.ts';

const ADVICE = `Give each text a key, a record's built-in text too, and format dates with core/i18n/format.ts. Mark names, codes and what users wrote with translate="no".`;

test('every route opens, and all its words come from the catalogues', async ({ page }) => {
  test.slow();
  await startDemo(page);
  await openRoute(page, 'Welcome'); // waits for all texts
  await expect(shown(page).getByRole('heading')).toHaveText('Welcome');
  const failedTitle = await speakPseudoLanguage(page, 'app.error.title');
  const routes: string[] = await (await navigationOf(page)).evaluate((navigation) => navigation.getState().routeNames);
  expect(routes).toContain('Login');

  const faults = new Set<string>();
  let route = '';
  page.on('pageerror', (error) => faults.add(`${route} throws: ${error.message}`));
  for (route of routes) {
    // Alone in the stack, so that the screen before it stops its camera and timers.
    await (await navigationOf(page)).evaluate(async (navigation, name) => {
      navigation.reset({ index: 0, routes: [{ name }] });
      await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)));
    }, route);
    await page
      .waitForFunction(
        () => document.querySelector('[data-screen]:not([inert]) main') && !document.querySelector('[data-loading]'),
        undefined,
        { timeout: 15_000 },
      )
      .catch(() => faults.add(`${route} shows no <main>, or never stops loading`));

    const texts = await readableTexts(page);
    if (texts.includes(failedTitle)) faults.add(`${route} shows the error screen`);
    for (const text of texts.filter(isUntranslated)) faults.add(`${route} says "${text.trim()}"`);
    if (await page.locator('dialog[open]').count()) await page.keyboard.press('Escape');
  }
  expect([...faults], ADVICE).toEqual([]);
});
