import { navigationOf } from '../journey.ts';
import { test } from '../phones.ts';
import { createMember } from '../servicePage.ts';
import { fillSampleDay, showAlone } from './sampleDay.ts';

// A picture of each route at 360 px, into test-results/pictures/, to look at side by side:
//   LANGUAGES=de,ar ROUTES=Login,Pedometre npm run pictures -- routes

for (const language of (process.env.LANGUAGES ?? 'en').split(',')) {
  test(`every route in ${language}`, async ({ server, openPhone }, { project }) => {
    test.setTimeout(900_000);
    const member = await createMember(server.db, 'Deniz');
    const phone = await openPhone(member, { viewport: { width: 360, height: 900 } });
    const { call, page } = phone;
    await fillSampleDay(phone, member.id);
    await call('writeSessionKeys', [
      ['appLang', language],
      ['manualLanguageSelection', 'true'],
    ]);
    await page.goto(server.url);
    const all: string[] = await (await navigationOf(page)).evaluate((navigation) => navigation.getState().routeNames);
    for (const route of process.env.ROUTES?.split(',') ?? all) {
      await showAlone(page, route);
      await page.screenshot({ path: `${project.outputDir}/${language}/${route}.png` });
      if (await page.locator('dialog[open]').count()) await page.keyboard.press('Escape');
    }
  });
}
