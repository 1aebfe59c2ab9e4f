import { barcodePicture, mealPicture, showToCamera, withFakeCamera } from './fakeCamera.ts';
import { openRoute, shown, startDemo, test } from './journey.ts';

test.use({ ...withFakeCamera, actionTimeout: 15000 });
for (const [lang, width] of [
  ['en', 390],
  ['tr', 360],
] as const)
  test(`shots ${lang}`, async ({ page }) => {
    test.setTimeout(240000);
    await page.setViewportSize({ width, height: 1500 });
    await startDemo(page);
    if (lang === 'tr') {
      await openRoute(page, 'DilSecici');
      await shown(page)
        .getByRole('button', { name: /Türkçe/ })
        .click();
      await page.waitForTimeout(6000);
      await page.keyboard.press('Escape');
    }
    let n = 0;
    const shot = async () => {
      await page.waitForTimeout(1500);
      await page.screenshot({ path: `/tmp/nshots/${lang}${n++}.png` });
    };
    const ok = () => page.getByRole('alertdialog').getByRole('button').first().click();
    await openRoute(page, 'GunlukKalori');
    await shown(page).getByRole('list').nth(2).getByRole('button').last().click();
    await ok();
    await shown(page).getByRole('list').nth(2).getByRole('button').last().click();
    await ok();
    await shown(page).getByRole('list').nth(1).getByRole('button').nth(14).click();
    await ok();
    await shown(page).getByRole('heading').first().scrollIntoViewIfNeeded();
    await shot();
    showToCamera(mealPicture);
    await openRoute(page, 'FotoYukle');
    await shot();
    await openRoute(page, 'KaloriTahmin', { key: '/x.jpg' });
    await shot();
    await openRoute(page, 'KaloriTahmin', { key: 'demo-image' });
    await shot();
    showToCamera(barcodePicture('8690504030013'));
    await openRoute(page, 'BarkodGidaEkrani');
    await shot();
    await openRoute(page, 'KaloriHedefEkrani');
    await shot();
    await page.setViewportSize({ width, height: 740 });
    await openRoute(page, 'YemekFotoEkrani', {
      barcodeContext: { barcode: '5901234123457', sourceNote: '' },
      sourceNote: 'The product was not found in the shared catalog.',
    });
    await shot();
    await openRoute(page, 'BagisOdeme', {
      food: 'Pide',
      calories: 520,
      amount: 185,
      estimatedMinutes: 134,
      charityName: 'International Federation of Red Cross and Red Crescent',
    });
    await shot();
    await openRoute(page, 'OdemeSonuc', {
      basarili: true,
      odemeId: '1b9d6bcd-bbfd-4b2d-9b5d-ab8dfbbd4bed',
      mesaj: 'Your donation of 185 TL was received.',
    });
    await shot();
    await openRoute(page, 'OdemeWebView', { odemeId: 'a', paymentPageUrl: 'http://localhost:1/' });
    await shot();
    await page.context().clearPermissions();
    await page.context().grantPermissions(['notifications']);
    await openRoute(page, 'FotoYukle');
    await shot();
  });
