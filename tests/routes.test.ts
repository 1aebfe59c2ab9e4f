/*
 * Walks through the route names that the app's own navigation reports, once in the demo and once
 * with a fresh account. Each route is opened on its own, checked, and followed through its Next
 * button if it has one. The checks are soft, so one broken screen is noted and the walk goes on.
 */
import { expect, navigationOf, shown, startDemo } from './journey.ts';
import { test } from './phones.ts';
import { createMember } from './servicePage.ts';

for (const who of ['the demo user', 'an account']) {
  test(`every route, and the one behind its Next button, opens for ${who}`, async ({ server, openPhone, context }) => {
    test.setTimeout(600_000);
    const page = who === 'an account' ? (await openPhone(await createMember(server.db))).page : await context.newPage();
    await (who === 'an account' ? page.goto('/') : startDemo(page));
    const navigation = await navigationOf(page);
    const expectLoaded = async (what: string) => {
      // Lets a frame and the task after it pass first. Asked at once, the queries below could
      // still find the screen before.
      await page.evaluate(() => new Promise((rendered) => requestAnimationFrame(() => setTimeout(rendered))));
      await page
        .waitForFunction(
          () =>
            document.querySelector('[data-screen]:not([inert]) main') &&
            !document.querySelector('[data-screen]:not([inert]) [data-loading]'),
          undefined,
          { timeout: 30_000 },
        )
        .catch(() => expect.soft(what, 'never stops loading').toBeUndefined());
      expect.soft(await shown(page).textContent(), what).not.toContain('Your saved records are safe');
      if (await page.locator('dialog[open]').count()) await page.keyboard.press('Escape');
    };

    for (const route of await navigation.evaluate((stack): string[] => stack.getState().routeNames)) {
      // The stack is replaced by this single route, so nothing from the last round lies beneath
      // it.
      await navigation.evaluate((stack, name) => stack.reset({ routes: [{ name }] }), route);
      await expectLoaded(route);
      const hasNext = await page.evaluate(() => {
        const next = document.querySelector<HTMLElement>('[data-screen]:not([inert]) nav [aria-label=Next]');
        next?.click();
        return next !== null;
      });
      if (hasNext) await expectLoaded(`Next of ${route}`);
    }
  });
}
