import { i18n } from './i18n.ts';

/** Built-in texts of the records. They are stored, sent and compared letter for letter, so only their display changes. */
export const STORED_TEXT_KEYS = new Map([
  ['Velmora Uyesi', 'profileScreen.defaultMemberName'],
  ['Demo User', 'profileScreen.demoUser'],
  ['Demo Kullanici', 'profileScreen.demoUser'],
  ['Sen', 'challenge.self'],
  ['Arkadas', 'app.stored.friend'],
  ['Su', 'world.metrics.water'],
  ['Yemek', 'app.stored.meal'],
  ['Yuruyus', 'app.stored.walk'],
  ['Genel', 'app.stored.department'],
  ['IK', 'app.corporate.departments.people'],
  ['Satis', 'app.corporate.departments.sales'],
  ['Finans', 'app.corporate.departments.finance'],
  ['Operasyon', 'app.corporate.departments.operations'],
  ['Yulaf Bar', 'app.stored.oatBar'],
  ['Sekersiz Kefir', 'app.stored.kefir'],
  ['10 bardak su ic', 'tasks.items.water-10.title'],
  ['Bugun su hedefinin en az 10 bardagina ulas.', 'tasks.items.water-10.description'],
  ['3000 adim yuruyus', 'tasks.items.walk-3k.title'],
  ['Gun icinde en az 3000 adimlik yuruyus yap.', 'tasks.items.walk-3k.description'],
  ['Isinma Rozeti', 'app.stored.badges.warmup'],
  ['Ritmini ac ve ilk bolumu tamamla', 'app.stored.badges.warmupHint'],
  ['Baslangic Rozeti', 'app.stored.badges.start'],
  ['Hedefinin ilk bolumunu ac', 'app.stored.badges.startHint'],
  ['Rota Rozeti', 'app.stored.badges.cruise'],
  ['Rotanin orta bolumlerine ulas', 'app.stored.badges.cruiseHint'],
  ['Tempo Rozeti', 'app.stored.badges.pace'],
  ['Yuruyus ritmini koru', 'app.stored.badges.paceHint'],
  ['Dayaniklilik Rozeti', 'app.stored.badges.push'],
  ['Hedefe son bolumde guclu kal', 'app.stored.badges.pushHint'],
  ['Hedef Rozeti', 'app.stored.badges.finish'],
  ['Bugunku mesafeyi tamamla', 'app.stored.badges.finishHint'],
  ['Boy ve kilonuza gore kilo kontrolune uygun daha temkinli bir hedef onerildi.', 'app.stored.goal.cautious'],
  ['Boy ve kilonuza gore hafif kalori acigi hedefleyen bir oneride bulunuldu.', 'app.stored.goal.deficit'],
  ['Boy ve kilonuza gore daha destekleyici bir enerji hedefi onerildi.', 'app.stored.goal.supportive'],
  ['Boy ve kilonuza gore dengeli gunluk hedef onerildi.', 'app.stored.goal.balanced'],
  ['Kilonuza gore pratik bir gunluk kalori hedefi onerildi.', 'app.stored.goal.byWeight'],
  ['Profil verileri tamamlanana kadar varsayilan gunluk hedef kullaniliyor.', 'app.stored.goal.standard'],
  [
    'Yas, cinsiyet, boy, kilo, meslek ve hareket duzeninize gore ayrintili hedef hesaplandi.',
    'app.stored.goal.detailed',
  ],
  ['Kod gerekli.', 'app.stored.friendCodeMissing'],
  ['Kod bulunamadi.', 'app.server.friendCodeUnknown'],
  ['Kendi kodunu kullanamazsin.', 'app.server.friendCodeOwn'],
  ['Bu kisi zaten arkadas listenizde ekli.', 'app.server.friendAlready'],
  ['Telefon kayitlari sunucuya aktariliyor...', 'app.stored.sync.running'],
  ['Tum veriler sunucu ile esitlendi.', 'app.stored.sync.done'],
  ['Bazi kayitlar aktarilamadi, internet geldiginde devam edecek.', 'app.stored.sync.waiting'],
]);

/**
 * A record's built-in text in the interface language: a default name, a task, a walk badge, a goal's explanation, the
 * water row ("Su", "3 bardak"), a refused friend code, the sync progress. Any other text is returned as it is.
 */
export function translateStored(text: string): string {
  const key = STORED_TEXT_KEYS.get(text);
  if (key) return i18n.t(key);
  const glasses = /^(\d+) bardak$/.exec(text)?.[1];
  if (!glasses) return text;
  return i18n.t(glasses === '1' ? 'waterAnim.beverageAmounts.oneGlass' : 'waterAnim.glassCountValue', {
    count: Number(glasses),
  });
}
