import type { Page } from 'playwright/test';
import findBarriers from './axe.ts';
import { expect, openRoute, shown, startDemo } from './journey.ts';
import { type Phone, test } from './phones.ts';
import { dismiss, onScreen, openApp, press } from './screens.ts';
import { createMember, type Member } from './servicePage.ts';

test.use({ contextOptions: { reducedMotion: 'reduce' } });
test.slow(); // each screen several times

const HOME = 'AnaSayfaCanliEntegre';
const question = (page: Page) => page.getByRole('alertdialog', { name: /^Your .* not (saved|published) yet/ });
const bar = (page: Page, name: string) => shown(page).getByRole('navigation').getByRole('button', { name });
const field = (page: Page, label: string) => shown(page).getByLabel(label, { exact: true }).first();

async function answer(page: Page, name: string) {
  await question(page).getByRole('button', { name }).click();
  await expect(question(page)).toHaveCount(0);
}

async function pickWeight(page: Page) {
  await press(page, /^Current weight/);
  await page.getByRole('option', { name: '79', exact: true }).click();
  await page.getByRole('button', { name: 'Select' }).click();
}

/** The screens with a Save button, and a change in each. */
async function openForms(phone: Phone, member: Member) {
  const figures = { heightCm: '175', currentWeight: '80', targetWeight: '75', startWeight: '92' };
  await phone.call('saveBodyMetricsSnapshot', member.id, figures);
  const picture = { uri: 'file:///a.jpg', dosyaAdi: 'a.jpg', mimeType: 'image/jpeg', kaynak: 'galeri' };
  const { id: belgeId } = await phone.call('belgeTaslagiOlustur', picture);
  const taslakIlac = { ...(await phone.call('yeniIlacTaslagi', belgeId)), ilacAdi: 'Xanax', aktifMi: false };
  const medicine = { belgeId, ilacId: taslakIlac.id };
  const page = await openApp(phone, 'Profil');

  const forms = [
    {
      route: 'ProfilAcilKontak',
      change: () => field(page, 'Phone').fill('+90 555 010 20 30'),
      expectSaved: () => expect(field(page, 'Phone')).toHaveValue('+905550102030'),
    },
    {
      route: 'IlacHatirlaticiFormu',
      params: { ...medicine, taslakIlac },
      change: () => field(page, 'Dose').fill('0.5'),
      told: 'were saved',
      expectSaved: async () => {
        await openRoute(page, HOME);
        await openRoute(page, 'IlacHatirlaticiFormu', medicine);
        await expect(field(page, 'Dose')).toHaveValue('0.5');
      },
    },
    {
      route: 'VucutHedef',
      change: () => pickWeight(page),
      told: 'was saved',
      expectSaved: () => expect(shown(page).getByRole('button', { name: /^Current weight/ })).toContainText('79.0 kg'),
    },
    {
      route: 'KaloriHedefEkrani',
      change: () => field(page, 'Weight').fill('77'),
      told: 'Your new target is',
      expectSaved: () => expect(field(page, 'Weight')).toHaveValue('77'),
    },
  ];
  return { page, forms };
}

/** Keeps the phone's storage busy until the returned function is called. */
async function occupyStorage(page: Page) {
  const work = await page.evaluateHandle(async () => {
    const opening = indexedDB.open('velmora');
    await new Promise((resolve) => {
      opening.onsuccess = resolve;
    });
    const rows = opening.result.transaction('texts', 'readwrite').objectStore('texts');
    const work = { isDone: false };
    const goOn = () => {
      if (work.isDone) opening.result.close();
      else rows.get('').onsuccess = goOn;
    };
    goOn();
    return work;
  });
  return () =>
    work.evaluate((running) => {
      running.isDone = true;
    });
}

test('whichever way it is left, a screen asks about what is not saved, and the first answer saves', async ({
  openPhone,
  server,
}) => {
  const member = await createMember(server.db);
  const { page, forms } = await openForms(await openPhone(member), member);
  for (const { route, params, change, told, expectSaved } of forms) {
    const open = async () => {
      await openRoute(page, route, params);
      await onScreen(page, route);
    };
    await open();
    await change();
    await expect(shown(page), route).toContainText('Not saved yet.');
    await expect(bar(page, 'Next')).toHaveCount(0);
    await page.goBack();
    await expect(question(page)).toBeVisible();
    expect(await findBarriers(page)).toEqual([]);
    await answer(page, 'Stay here');
    await bar(page, 'Home').dblclick();
    await answer(page, 'Leave without saving');
    await onScreen(page, HOME);

    await openRoute(page, 'Profil');
    await open();
    await expect(shown(page), route).not.toContainText('Not saved yet.');
    await change();
    await bar(page, 'Back').click();
    await answer(page, 'Save');
    if (told) await dismiss(page, told);
    await onScreen(page, 'Profil');
    await open();
    await expectSaved();
    await bar(page, 'Home').click();
    await onScreen(page, HOME);
  }
});

test('while a save runs nothing is asked, and the way that is chosen meanwhile is taken after it', async ({
  openPhone,
  server,
}) => {
  const member = await createMember(server.db);
  const { page, forms } = await openForms(await openPhone(member), member);
  const story = {
    route: 'ProfilBolumDetayi',
    params: { section: 'story-create' },
    async change() {
      await field(page, 'Title').fill('Walks');
      await field(page, 'Your story').fill('A walk every day.');
    },
    told: 'can now be read',
  };
  for (const { route, params, change, told } of [...forms, story]) {
    await openRoute(page, 'Profil');
    await openRoute(page, route, params);
    await change();
    const release = await occupyStorage(page);
    await press(page, /^(Save|Calculate|Publish)/);
    await page.goBack();
    await bar(page, 'Home').dblclick();
    await onScreen(page, route);
    await release();
    if (told) await dismiss(page, told);
    await onScreen(page, HOME);
    await expect(question(page)).toHaveCount(0);
  }
});

test('what cannot be saved stays, a link asks too, and so does a screen that another one covers', async ({ page }) => {
  await startDemo(page);
  await openRoute(page, 'ProfilAcilKontak');
  await field(page, 'Name').fill('Ada');
  await page.goBack();
  await answer(page, 'Save');
  await dismiss(page, 'number');
  await expect(field(page, 'Name')).toHaveValue('Ada');
  await page.goBack();
  await answer(page, 'Leave without saving');

  await openRoute(page, 'KaloriHedefEkrani');
  await press(page, 'Female');
  await press(page, 'Open Daily Calorie Records');
  await answer(page, 'Save');
  await dismiss(page, 'Your new target is');
  await onScreen(page, 'GunlukKalori');

  await openRoute(page, 'ProfilBolumDetayi', { section: 'story-create' });
  await field(page, 'Your story').fill('A walk every day.');
  await openRoute(page, 'DusmeAlgilama'); // as after a fall
  await bar(page, 'Home').click();
  await answer(page, 'Go on writing');
  await expect(field(page, 'Your story')).toHaveValue('A walk every day.');
  await bar(page, 'Home').click();
  await answer(page, 'Leave without publishing');
  await onScreen(page, HOME);

  await openRoute(page, 'VucutHedef');
  await pickWeight(page);
  await openRoute(page, 'DusmeAlgilama');
  await page.goBack();
  await expect(shown(page)).toContainText('Not saved yet.');
  await bar(page, 'Home').click();
  await answer(page, 'Leave without saving');

  await page.reload(); // then the home screen is not in the stack
  await openRoute(page, 'ProfilAcilKontak');
  await field(page, 'Name').fill('Ada');
  await bar(page, 'Home').click();
  await answer(page, 'Leave without saving');
  await onScreen(page, HOME);
});

test('a change of user asks nothing, and closes an open question', async ({ openPhone, server }) => {
  const phone = await openPhone(await createMember(server.db));
  const page = await openApp(phone, 'ProfilBolumDetayi');
  const other = await openApp({ page: await phone.context.newPage() }, 'ProfilAcilKontak');
  await field(other, 'Phone').fill('+90 555 010 20 30');
  await bar(other, 'Home').click();
  await expect(question(other)).toBeVisible();

  await openRoute(page, 'ProfilBolumDetayi', { section: 'story-create' });
  await field(page, 'Your story').fill('A walk every day.');
  await openRoute(page, 'AyarlarEkrani');
  await press(page, 'Log Out');
  for (const tab of [page, other]) {
    await onScreen(tab, 'IlkEkran');
    await expect(question(tab)).toHaveCount(0);
  }
});
