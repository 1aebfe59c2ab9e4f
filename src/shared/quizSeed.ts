import type { QuizFood, QuizQuestion } from './quiz.ts';

// The built-in questions and foods, the same on the phone and on the server.

type Seed = [
  number: number,
  kategori: string,
  zorluk: QuizQuestion['zorluk'],
  puan: number,
  rightPlace: number,
  aciklama: string,
];

/**
 * The texts are `app.quiz.q<number>` in the catalogues. Never reuse a number: finished quizzes name their questions by
 * it. No screen shows the explanation, so it is not translated.
 */
const QUIZ_SEED_QUESTIONS: Seed[] = [
  [1, 'icecek', 'kolay', 6, 2, 'Su, şeker ve kalori vermeden susuzluğu giderir.'],
  [2, 'etiket_okuma', 'orta', 8, 3, 'İçindekiler, ağırlığa göre çoktan aza sıralanır.'],
  [3, 'genel_beslenme', 'kolay', 6, 1, 'Buharda pişirmek için yağ gerekmez.'],
  [4, 'lif', 'kolay', 7, 2, 'Lifin çoğu tahılın kepeğindedir.'],
  [5, 'protein', 'kolay', 6, 3, 'Bir yumurtada yaklaşık 6 gram protein bulunur.'],
  [6, 'sebze', 'kolay', 7, 1, 'Dengeli bir tabağın yarısını sebze ve meyve oluşturur.'],
  [7, 'etiket_okuma', 'orta', 8, 3, 'Paket ve porsiyon büyüklüğü üründen ürüne değişir.'],
  [8, 'genel_beslenme', 'kolay', 6, 2, 'Kuruyemiş lif, protein ve doymamış yağ içerir.'],
  [9, 'seker', 'kolay', 7, 2, 'Taze meyvede yalnızca kendi doğal şekeri bulunur.'],
  [10, 'lif', 'kolay', 6, 1, 'Lif bağırsakların düzenli çalışmasını destekler.'],
  [11, 'genel_beslenme', 'kolay', 6, 3, 'Tuzdaki sodyumun fazlası tansiyonu yükseltir.'],
  [12, 'protein', 'orta', 8, 2, 'Baklagiller bitkisel proteinden zengindir.'],
  [13, 'icecek', 'kolay', 7, 1, 'Bir kutu kolada yaklaşık 35 gram şeker bulunur.'],
  [14, 'sebze', 'kolay', 6, 3, 'Farklı renkteki sebzeler farklı vitaminler içerir.'],
  [15, 'lif', 'kolay', 7, 2, 'Meyve sıkılınca lifin çoğu posada kalır.'],
  [16, 'icecek', 'kolay', 6, 3, 'Kafeinin etkisi saatlerce sürer.'],
  [17, 'etiket_okuma', 'orta', 8, 1, 'Glikoz şurubu bir ilave şeker türüdür.'],
  [18, 'protein', 'kolay', 7, 2, 'Protein, kasların ve diğer dokuların yapı taşıdır.'],
  [19, 'genel_beslenme', 'kolay', 6, 3, 'Zeytinyağının büyük kısmı tekli doymamış yağdır.'],
  [20, 'etiket_okuma', 'kolay', 7, 2, 'Kilokalori bir enerji birimidir.'],
  [21, 'seker', 'kolay', 6, 1, 'Ağızdaki bakteriler şekeri dişe zarar veren aside çevirir.'],
  [22, 'sebze', 'kolay', 5, 3, 'Ispanak folattan zengin, yeşil yapraklı bir sebzedir.'],
  [23, 'genel_beslenme', 'orta', 8, 2, 'Bir gram yağ 9, bir gram protein ya da karbonhidrat 4 kcal verir.'],
  [24, 'icecek', 'kolay', 6, 3, 'Sıvı azaldığında idrar yoğunlaşır ve koyulaşır.'],
  [25, 'etiket_okuma', 'orta', 8, 1, 'Porsiyon değeri, paketteki porsiyon sayısıyla çarpılır.'],
  [26, 'genel_beslenme', 'kolay', 5, 2, 'Tokluk hissinin oluşması zaman alır.'],
  [27, 'lif', 'kolay', 6, 3, 'Lif yalnızca bitkisel gıdalarda bulunur; yulaf liften zengindir.'],
  [28, 'protein', 'kolay', 7, 1, 'Yağlı balıklar omega-3 yağlarından zengindir.'],
  [29, 'genel_beslenme', 'kolay', 5, 3, 'Süt ürünleri kalsiyumdan zengindir.'],
  [30, 'genel_beslenme', 'kolay', 7, 2, 'Sürdürülebilen alışkanlıklar kalıcı sonuç verir.'],
  [31, 'icecek', 'kolay', 5, 1, 'Nane ve limon suya şeker eklemeden tat verir.'],
  [32, 'etiket_okuma', 'orta', 7, 2, 'Bir gram sodyum 2,5 gram tuza karşılık gelir.'],
  [33, 'lif', 'kolay', 6, 3, 'Baklagiller en iyi lif kaynaklarındandır.'],
  [34, 'protein', 'kolay', 6, 2, 'Derisiz tavuk göğsü yağsız bir protein kaynağıdır.'],
  [35, 'sebze', 'kolay', 5, 1, 'Kırmızı biberde portakaldan çok C vitamini vardır.'],
  [36, 'genel_beslenme', 'orta', 7, 3, 'C vitamini bitkisel demirin emilimini artırır.'],
  [37, 'seker', 'orta', 7, 2, 'Esmer şeker de neredeyse tamamen sakarozdur.'],
  [38, 'etiket_okuma', 'zor', 8, 1, 'Meyve ve sütün kendi şekeri ilave şeker sayılmaz.'],
  [39, 'icecek', 'orta', 6, 3, 'Bir bardak meyve suyu birkaç meyvenin şekerini içerir.'],
  [40, 'genel_beslenme', 'zor', 8, 2, 'Önerilen sınır günde yaklaşık bir çay kaşığı tuzdur.'],
];

const SEEDED_AT = '2026-03-19T08:00:00.000Z';
const unedited = { aktifMi: true, olusturmaTarihi: SEEDED_AT, guncellemeTarihi: SEEDED_AT };

export const builtInQuestions = (translate: (key: string) => string): QuizQuestion[] =>
  QUIZ_SEED_QUESTIONS.map(([number, kategori, zorluk, puan, rightPlace, aciklama]) => {
    const id = `soru-${number}`;
    const keyOf = (name: string) => `app.quiz.q${number}.${name}`;
    const siklar = ['wrong1', 'wrong2'].toSpliced(rightPlace - 1, 0, 'right').map((name, i) => ({
      id: `${id}-sik-${i + 1}`,
      soruId: id,
      metin: translate(keyOf(name)),
      dogruMu: name === 'right',
      siraNo: i + 1,
      ceviriAnahtari: keyOf(name),
    }));
    const ceviriAnahtari = keyOf('prompt');
    return {
      id,
      soruMetni: translate(ceviriAnahtari),
      kategori,
      zorluk,
      puan,
      aciklama,
      ...unedited,
      siklar,
      ceviriAnahtari,
    };
  });

export const QUIZ_SEED_FOODS: QuizFood[] = [
  { ad: 'Yulaf', kategori: 'tam tahil', puan: 8, aciklama: 'Liften zengindir ve uzun süre tok tutar.' },
  { ad: 'Sade yogurt', kategori: 'sut urunu', puan: 8, aciklama: 'Protein ve kalsiyum sağlar.' },
  { ad: 'Gazli icecek', kategori: 'icecek', puan: 2, aciklama: 'Çok miktarda ilave şeker içerir.' },
  { ad: 'Mercimek', kategori: 'baklagil', puan: 9, aciklama: 'Bitkisel protein ve lif kaynağıdır.' },
  { ad: 'Elma', kategori: 'meyve', puan: 7, aciklama: 'Kabuğuyla yendiğinde iyi bir lif kaynağıdır.' },
  { ad: 'Cips', kategori: 'atistirmalik', puan: 2, aciklama: 'Yağı ve tuzu yüksektir.' },
].map((food, i) => ({ id: `gida-${i + 1}`, ...food, ...unedited }));
