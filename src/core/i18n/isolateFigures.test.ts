import { expect, test } from 'vitest';
import { isolateFigures } from './isolateFigures.ts';

const marked = (text: string, language = 'ar') =>
  String(isolateFigures.process(text, null, null, { language }))
    .replaceAll('\u2066', '[')
    .replaceAll('\u2069', ']');

test.each([
  ['حرق +120 سعرة', 'حرق [+120] سعرة'],
  ['الرقم +90 555 123 45 67 غير كامل.', 'الرقم [+90 555 123 45 67] غير كامل.'],
  ['أضيف 2x1 Pizza اليوم', 'أضيف [2x1 Pizza] اليوم'],
  ['المسافة 5 km.', 'المسافة [5 km].'],
  ['من 70.5 كغ إلى 78 كغ (-1.6 كغ)', 'من 70.5 كغ إلى 78 كغ ([-1.6] كغ)'],
  ['حُرقت 1,136 / 1,850 سعرة', 'حُرقت [1,136 / 1,850] سعرة'],
  ['في 12:30 يوم 2026-12-27', 'في 12:30 يوم 2026-12-27'],
  ['موقعي: https://maps.example/?q=41.01,-28.97 شكرًا', 'موقعي: https://maps.example/?q=41.01,-28.97 شكرًا'],
  ['الموقع 3 https://maps.example', 'الموقع 3 https://maps.example'],
])('%s', (text, expected) => {
  expect(marked(text)).toBe(expected);
  expect(marked(expected.replaceAll('[', '\u2066').replaceAll(']', '\u2069'))).toBe(expected);
  expect(marked(text, 'de')).toBe(text);
});
