/*
 * Checks what the app says about weight and calories to members for whom losing more, or losing
 * fast, would be harmful. Each journey first brings a member into that state, through direct calls
 * or the app's own forms, and then reads the screens. A screen must first show a text of its own,
 * because a check that something is absent would also pass on a screen that is still empty.
 */
import { expect, openRoute, shown } from './journey.ts';
import { test } from './phones.ts';
import { atNoon, dismiss, onScreen, openApp, press } from './screens.ts';
import { createMember } from './servicePage.ts';

/**
 * The word boundary lets "lose" and "lost" match but not "close"; "losing" needs its own entry, as
 * `los[et]` does not cover it.
 */
const LESS = /burn|\blos[et]|losing|deficit|eat less|saved to basket|keep saving|instead of eating|over your/i;

test('who has nothing to lose is neither praised nor paid for losing and eating less, nor told to', async ({
  openPhone,
  server,
}) => {
  const phone = await openPhone(await createMember(server.db), atNoon);
  const { id } = await phone.call('getUserInfo');
  // At 165 cm, 44 kg is a body mass index of about 16.2, and the target of 42 kg about 15.4, both
  // below the usual lower limit of 18.5.
  const body = { heightCm: '165', currentWeight: '44', startWeight: '46', targetWeight: '42' };
  const aWeekAgo = new Date(Date.now() - 7 * 86_400_000).toISOString();
  await phone.call('saveBodyMetricsSnapshot', id, body, aWeekAgo);
  // With 44 kg a week ago and 42 kg now, the member has lost 2 kg and reached the target, which is
  // when praise would be most likely.
  await phone.call('saveBodyMetricsSnapshot', id, { ...body, currentWeight: '42' }, undefined, false);
  // The meal eaten below has 520 kcal, so this goal is exceeded by 120 and a remark about eating
  // too much would have its occasion.
  await phone.call('saveCalorieGoal', id, 400, { source: 'manual' });

  const page = await openApp(phone, 'VucutHedef');
  await press(page, 'Save measurement');
  await dismiss(page, 'Your measurement was saved');

  await openRoute(page, 'KaloriTahmin');
  await press(page, "I'll eat this");
  await dismiss(page, 'Meal saved');

  const screens = {
    KaloriTahmin: 'Total calories: 520 kcal',
    VucutHedef: 'Progress Statistics',
    GunlukKalori: 'Main Courses',
    ProfilVelmoraScore: 'Consumed today: 520 kcal',
    ProfilDetaylari: 'Daily calorie goal',
    Profil: 'My Daily Calorie Records',
    AnaSayfaPaylas: 'Consumed today: 520 kcal',
    SuTakipAnimasyon: 'Non-water drinks',
    AnaSayfaCanliEntegre: 'cards',
  };
  for (const [route, text] of Object.entries(screens)) {
    await openRoute(page, route);
    await onScreen(page, route);
    await expect(shown(page)).toContainText(text);
    // The route is passed as the message, so that a failure names the screen.
    await expect(shown(page), route).not.toContainText(LESS);
  }

  // Walking itself stays on offer; only the talk of losing is gone.
  await press(page, /^Start Walking/);
  await onScreen(page, 'YurumeyeBasla');
});

test('a weight that was told only in the calorie survey counts too, also on another phone', async ({
  openPhone,
  server,
}) => {
  const member = await createMember(server.db);
  const page = await openApp(await openPhone(member, atNoon), 'KaloriHedefEkrani');
  for (const [label, value] of Object.entries({ Height: '165', Weight: '42' })) {
    await shown(page).getByLabel(label, { exact: true }).fill(value);
  }
  await press(page, 'Calculate');
  await dismiss(page, 'Your new target is');

  // The second phone is opened after the survey was answered on the first, so it can know the
  // weight only from what was stored for the member.
  for (const phone of [page, (await openPhone(member, atNoon)).page]) {
    await phone.goto('/');
    await expect(shown(phone)).toContainText('24 cards'); // without the burn calculator
    await openRoute(phone, 'KaloriTahmin');
    await expect(shown(phone)).toContainText("I won't eat it");
    await expect(shown(phone)).not.toContainText(LESS);
  }
});

test('who loses weight too fast is warned and not praised, and each target says who should ask a doctor', async ({
  openPhone,
  server,
}) => {
  const phone = await openPhone(await createMember(server.db), atNoon);
  const { id } = await phone.call('getUserInfo');
  const body = { heightCm: '180', currentWeight: '90', startWeight: '90', targetWeight: '75' };
  // 90 kg a week ago and 87 kg today make 3 kg in a week, three times the advised limit.
  await phone.call('saveBodyMetricsSnapshot', id, body, new Date(Date.now() - 7 * 86_400_000).toISOString());
  const page = await openApp(phone, 'VucutHedef');
  await press(page, /^Current weight/);
  await page.getByRole('option', { name: '87', exact: true }).click();
  await page.getByRole('button', { name: 'Select' }).click();
  await press(page, 'Save measurement');
  await dismiss(page, 'Your measurement was saved');
  await expect(shown(page)).toContainText('Doctors advise at most 1 kg per week.');
  await expect(shown(page)).not.toContainText('Bravo!');

  for (const route of ['VucutHedef', 'KaloriHedefEkrani', 'ProfilDetaylari', 'SuTakipAnimasyon']) {
    await openRoute(page, route);
    await onScreen(page, route);
    await expect(shown(page)).toContainText('Ask your doctor which target is right for you.');
  }
  // The dialog that sets the water target must carry the advice itself, not just the screen behind
  // it.
  await press(page, /^Target amount of water/);
  await expect(page.getByRole('dialog')).toContainText('Ask your doctor which target is right for you.');
});
