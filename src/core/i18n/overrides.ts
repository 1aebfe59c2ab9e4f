/** The texts about the latest night, in the order in which each language lists them. */
const keys = [
  'loadingMessage',
  'latestSleepScore',
  'latestSleepDuration',
  'latestSleepStart',
  'latestSleepEnd',
  'latestSleepCycles',
  'latestSleepStages',
  'latestSleepLight',
  'latestSleepDeep',
  'latestSleepRem',
  'latestSleepAwake',
] as const;

export type TranslationOverrides = { sleepAnalysis: Record<(typeof keys)[number], string> };

const lists: Record<string, string> = {
  tr: 'Uyku verileri yenileniyor... | Son uyku skoru | Son uyku süresi | Yatma saati | Uyanma saati | Uyku döngüsü | Uyku evresi | Hafif uyku | Derin uyku | REM | Uyanık',
  en: 'Refreshing sleep data... | Latest sleep score | Latest sleep duration | Bedtime | Wake-up time | Sleep cycles | Sleep stages | Light sleep | Deep sleep | REM | Awake',
  de: 'Schlafdaten werden aktualisiert... | Letzter Schlafwert | Letzte Schlafdauer | Schlafenszeit | Aufwachzeit | Schlafzyklen | Schlafphasen | Leichter Schlaf | Tiefschlaf | REM | Wach',
  fr: 'Actualisation des données de sommeil... | Dernier score de sommeil | Dernière durée de sommeil | Heure du coucher | Heure du réveil | Cycles de sommeil | Phases de sommeil | Sommeil léger | Sommeil profond | REM | Éveillé',
  es: 'Actualizando los datos de sueño... | Última puntuación de sueño | Última duración del sueño | Hora de acostarse | Hora de despertarse | Ciclos de sueño | Fases del sueño | Sueño ligero | Sueño profundo | REM | Despierto',
  it: 'Aggiornamento dei dati del sonno... | Ultimo punteggio del sonno | Ultima durata del sonno | Ora di coricarsi | Ora del risveglio | Cicli del sonno | Fasi del sonno | Sonno leggero | Sonno profondo | REM | Veglia',
  pt: 'Atualizando os dados de sono... | Última pontuação de sono | Última duração do sono | Hora de deitar | Hora de acordar | Ciclos de sono | Fases do sono | Sono leve | Sono profundo | REM | Acordado',
  nl: 'Slaapgegevens worden vernieuwd... | Laatste slaapscore | Laatste slaapduur | Bedtijd | Tijd van ontwaken | Slaapcycli | Slaapfasen | Lichte slaap | Diepe slaap | REM | Wakker',
  da: 'Søvndata opdateres... | Seneste søvnscore | Seneste søvnlængde | Sengetid | Opvågningstid | Søvncyklusser | Søvnstadier | Let søvn | Dyb søvn | REM | Vågen',
  no: 'Oppdaterer søvndata... | Siste søvnscore | Siste søvnlengde | Leggetid | Oppvåkningstid | Søvnsykluser | Søvnstadier | Lett søvn | Dyp søvn | REM | Våken',
  sv: 'Sömndata uppdateras... | Senaste sömnpoäng | Senaste sömnlängd | Läggdags | Uppvakningstid | Sömncykler | Sömnstadier | Lätt sömn | Djup sömn | REM | Vaken',
  fi: 'Unitietoja päivitetään... | Viimeisin unipistemäärä | Viimeisimmän unen kesto | Nukkumaanmenoaika | Heräämisaika | Unisyklit | Univaiheet | Kevyt uni | Syvä uni | REM | Hereillä',
  pl: 'Odświeżanie danych o śnie... | Ostatni wynik snu | Ostatni czas snu | Pora zaśnięcia | Pora pobudki | Cykle snu | Fazy snu | Sen lekki | Sen głęboki | REM | Czuwanie',
  cs: 'Aktualizují se data o spánku... | Poslední skóre spánku | Poslední délka spánku | Čas ulehnutí | Čas probuzení | Spánkové cykly | Fáze spánku | Lehký spánek | Hluboký spánek | REM | Bdění',
  ro: 'Se actualizează datele despre somn... | Ultimul scor al somnului | Ultima durată a somnului | Ora de culcare | Ora de trezire | Cicluri de somn | Etapele somnului | Somn ușor | Somn profund | REM | Treaz',
  hu: 'Alvásadatok frissítése... | Legutóbbi alváspontszám | Legutóbbi alvásidő | Lefekvés ideje | Ébredés ideje | Alvási ciklusok | Alvási szakaszok | Könnyű alvás | Mély alvás | REM | Ébren',
  el: 'Ανανέωση δεδομένων ύπνου... | Τελευταία βαθμολογία ύπνου | Τελευταία διάρκεια ύπνου | Ώρα κατάκλισης | Ώρα αφύπνισης | Κύκλοι ύπνου | Στάδια ύπνου | Ελαφρύς ύπνος | Βαθύς ύπνος | REM | Σε εγρήγορση',
  ru: 'Данные о сне обновляются... | Последняя оценка сна | Последняя продолжительность сна | Время отхода ко сну | Время пробуждения | Циклы сна | Стадии сна | Лёгкий сон | Глубокий сон | REM | Бодрствование',
  uk: 'Дані про сон оновлюються... | Остання оцінка сну | Остання тривалість сну | Час відходу до сну | Час пробудження | Цикли сну | Стадії сну | Легкий сон | Глибокий сон | REM | Неспання',
  ar: 'جارٍ تحديث بيانات النوم... | آخر درجة نوم | آخر مدة نوم | وقت النوم | وقت الاستيقاظ | دورات النوم | مراحل النوم | نوم خفيف | نوم عميق | REM | مستيقظ',
  fa: 'داده‌های خواب در حال به‌روزرسانی است... | آخرین امتیاز خواب | آخرین مدت خواب | زمان خوابیدن | زمان بیدار شدن | چرخه‌های خواب | مراحل خواب | خواب سبک | خواب عمیق | REM | بیدار',
  hi: 'नींद का डेटा ताज़ा हो रहा है... | पिछला नींद स्कोर | पिछली नींद की अवधि | सोने का समय | जागने का समय | नींद के चक्र | नींद के चरण | हल्की नींद | गहरी नींद | REM | जागे हुए',
  bn: 'ঘুমের তথ্য হালনাগাদ হচ্ছে... | সর্বশেষ ঘুমের স্কোর | সর্বশেষ ঘুমের সময়কাল | ঘুমাতে যাওয়ার সময় | ঘুম থেকে ওঠার সময় | ঘুমের চক্র | ঘুমের ধাপ | হালকা ঘুম | গভীর ঘুম | REM | জাগ্রত',
  th: 'กำลังอัปเดตข้อมูลการนอน... | คะแนนการนอนล่าสุด | ระยะเวลานอนล่าสุด | เวลาเข้านอน | เวลาตื่นนอน | รอบการนอน | ระยะการนอน | หลับตื้น | หลับลึก | REM | ตื่น',
  vi: 'Đang cập nhật dữ liệu giấc ngủ... | Điểm giấc ngủ gần nhất | Thời lượng ngủ gần nhất | Giờ đi ngủ | Giờ thức dậy | Chu kỳ giấc ngủ | Giai đoạn giấc ngủ | Ngủ nông | Ngủ sâu | REM | Thức',
  id: 'Memperbarui data tidur... | Skor tidur terakhir | Durasi tidur terakhir | Waktu tidur | Waktu bangun | Siklus tidur | Tahap tidur | Tidur ringan | Tidur nyenyak | REM | Terjaga',
  ms: 'Data tidur sedang dikemas kini... | Skor tidur terkini | Tempoh tidur terkini | Waktu tidur | Waktu bangun | Kitaran tidur | Peringkat tidur | Tidur ringan | Tidur lena | REM | Berjaga',
  zh: '正在刷新睡眠数据... | 最近一次睡眠评分 | 最近一次睡眠时长 | 就寝时间 | 起床时间 | 睡眠周期 | 睡眠阶段 | 浅睡 | 深睡 | REM | 清醒',
  ja: '睡眠データを更新しています... | 直近の睡眠スコア | 直近の睡眠時間 | 就寝時刻 | 起床時刻 | 睡眠サイクル | 睡眠段階 | 浅い睡眠 | 深い睡眠 | REM | 覚醒',
  ko: '수면 데이터를 새로 고치는 중... | 최근 수면 점수 | 최근 수면 시간 | 취침 시각 | 기상 시각 | 수면 주기 | 수면 단계 | 얕은 수면 | 깊은 수면 | REM | 깨어 있음',
};

const overridesOf = (list: string): TranslationOverrides => {
  const texts = list.split(' | ');
  const named = keys.map((key, index) => [key, texts[index]]);
  return { sleepAnalysis: Object.fromEntries(named) };
};

/** Language code -> texts that override its catalogue; no catalogue holds them. */
export const translationOverrides: Record<string, TranslationOverrides> = Object.fromEntries(
  Object.entries(lists).map(([code, list]) => [code, overridesOf(list)]),
);
