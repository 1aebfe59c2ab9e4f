import { expect, test } from 'vitest';
import { linesOf, type Piece } from './pageLines.ts';

/** A page as it is seen. Its letters are 6 wide, and "¹" and "₂" are small digits that stand higher and lower. */
function piecesOf(page: string[]): Piece[] {
  return page.flatMap((line, index) =>
    [...line.matchAll(/[¹₂]|[^\s¹₂]+(?: [^\s¹₂]+)*/g)].map(({ 0: text, index: column }) => {
      const place = { x: 40 + column * 6, y: 40 + index * 12, width: text.length * 6, height: 10 };
      if (text === '¹') return { ...place, str: '1', y: place.y - 4, height: 6 };
      if (text === '₂') return { ...place, str: '2', y: place.y + 2, height: 6 };
      return { ...place, str: text };
    }),
  );
}

const PAGES: { why: string; page: string[]; lines?: string[] }[] = [
  {
    why: 'what wraps in the cells of a medicine is one line',
    page: [
      'KEPPRA 500 MG 50   2 x 1   Ağızdan, aç',
      'FİLM TABLET        Günde   karnına',
      '',
      'DELİX 5 MG TABLET  1 x ½   Ağızdan',
    ],
    lines: ['KEPPRA 500 MG 50 FİLM TABLET 2 x 1 Günde Ağızdan, aç karnına', 'DELİX 5 MG TABLET 1 x ½ Ağızdan'],
  },
  {
    why: 'what stands before the names in a table would be read as a part of them',
    page: [
      '1   Demir eksikliği   ARVELES 25 MG   1x1   10 gün',
      '    anemisi           FİLM TABLET',
      '',
      '2   Kesildi           DELİX 5 MG      1x1   30 gün',
    ],
    lines: ['1 ARVELES 25 MG FİLM TABLET 1x1 10 gün Demir eksikliği anemisi', '2 DELİX 5 MG 1x1 30 gün Kesildi'],
  },
  {
    why: 'a name without a strength stays before its doses',
    page: ['LANTUS SOLOSTAR   Cilt altı 20 IU   30 gün', 'KALEM', '', 'İNSÜLİN           Gece 8 IU         30 gün'],
    lines: ['LANTUS SOLOSTAR KALEM Cilt altı 20 IU 30 gün', 'İNSÜLİN Gece 8 IU 30 gün'],
  },
  {
    why: 'a form in a column of its own is no name',
    page: [
      'Lantus   Kalem    20 IU     1x1   30 gün',
      '',
      'Glifor   Film     1000 mg   2x1   30 gün',
      '         tablet',
    ],
    lines: ['Lantus Kalem 20 IU 1x1 30 gün', 'Glifor Film tablet 1000 mg 2x1 30 gün'],
  },
  {
    why: 'small digits belong to the line',
    page: ['Coumadin 5 mg sabah ¹/₂ tablet'],
    lines: ['Coumadin 5 mg sabah 1/2 tablet'],
  },
  {
    why: 'a cell with two medicines',
    page: ['12.05.2026   Delix 5 mg    Dr. Mehmet', '             Beloc 50 mg   Demir'],
  },
  {
    why: 'two medicines with a footnote',
    page: ['Delix 5 mg¹   sabah   1 tablet', 'Beloc 50 mg¹  akşam   yarım'],
    lines: ['Delix 5 mg1 sabah 1 tablet', 'Beloc 50 mg1 akşam yarım'],
  },
  {
    why: 'a note at another height',
    page: [
      'KEPPRA 500 MG   sabah',
      'FİLM TABLET             Kontrol: Salı',
      '                        saat 10.00',
      '',
      'DELİX 5 MG      akşam',
    ],
  },
  {
    why: 'two medicines without a strength',
    page: ['Levotiron   sabah   tok   ', 'Coraspin    akşam   1 tablet'],
  },
  {
    why: 'medicines side by side',
    page: ['Delix 5 mg   Beloc 50 mg   sabah', 'Protect      Zok           yarım'],
  },
  {
    why: 'the next word had room in the line before',
    page: ['Delix 5 mg          1x1   sabah', 'kesildi                   akşam'],
  },
  {
    why: 'two columns',
    page: ['İlaçlar:   Delix 5 mg 1x1', '           sabah akşam'],
  },
  {
    why: 'no medicine',
    page: [
      'Ayşe Yılmaz Demir   Kardiyoloji   İstanbul',
      'Kara                Kliniği       Şişli',
      '',
      'Delix 5 mg 1x1',
    ],
  },
];

test.each(PAGES)('$why', ({ page, lines }) => {
  const unchanged = page.map((line) => line.trim().replace(/ +/g, ' ')).filter(Boolean);
  const width = Math.max(...page.map((line) => line.length)) * 6 + 80;
  expect(linesOf(piecesOf(page), width)).toEqual(lines ?? unchanged);
});

test('a footnote beside smaller letters stays in its line', () => {
  const pieces = [
    { str: 'Delix 5 mg', x: 40, y: 40, width: 60, height: 10 },
    { str: '1x1 sabah', x: 120, y: 44, width: 50, height: 8 },
    { str: '1', x: 170, y: 41, width: 3, height: 5 },
  ];
  expect(linesOf(pieces, 300)).toEqual(['Delix 5 mg 1x1 sabah1']);
});
