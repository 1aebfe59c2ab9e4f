import findBarriers from './axe.ts';
import { expect, shown, startDemo, test } from './journey.ts';

test('home leads to everything, in the language chosen', async ({ page }) => {
  await startDemo(page);
  const home = shown(page);
  await expect(home.getByRole('heading', { name: 'Welcome, Demo User' })).toBeVisible();
  await home.getByRole('button', { name: /TR Turkce/ }).click();
  await expect(home.getByRole('heading', { name: 'Hoş geldin, Demo User' })).toBeVisible();

  await home.getByRole('button', { name: /Yürüyüşe Başla/ }).click();
  const picker = page.getByRole('dialog');
  await expect(picker).toContainText('Yakılmayı bekleyenler');
  await picker.getByRole('button', { name: 'Hayır' }).click();
  await page.getByRole('button', { name: 'Evet, ac' }).click();
  await expect(shown(page)).toHaveAttribute('data-screen', 'YurumeyeBasla');
  await page.goBack();
  await home.getByRole('button', { name: 'Çıkış Yap' }).click();
  await expect(shown(page)).toHaveAttribute('data-screen', 'IlkEkran');
});

test('an automatic check finds nothing in the way of a screen reader', async ({ page }) => {
  await startDemo(page);
  await expect(shown(page).getByRole('heading', { level: 1 })).toBeVisible();
  expect(await findBarriers(page)).toEqual([]);
});
