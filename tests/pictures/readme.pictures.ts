import { join } from 'node:path';
import { test } from '../phones.ts';
import { createMember } from '../servicePage.ts';
import { fillSampleDay, showAlone } from './sampleDay.ts';

const SCREENS = {
  home: 'AnaSayfaCanliEntegre',
  water: 'SuTakipAnimasyon',
  meals: 'GunlukKalori',
  weight: 'VucutHedef',
};

test('the pictures of the README', async ({ server, openPhone }) => {
  const member = await createMember(server.db, 'Deniz');
  const phone = await openPhone(member);
  await fillSampleDay(phone, member.id);
  await phone.page.goto(server.url);
  for (const [name, route] of Object.entries(SCREENS)) {
    await showAlone(phone.page, route);
    await phone.page.screenshot({ path: join(import.meta.dirname, `../../docs/pictures/${name}.jpg`), quality: 85 });
  }
});
