import { beforeAll, expect, test } from 'vitest';
import { textsReady } from '../core/i18n/i18n.ts';
import { yeniIlacTaslagi } from '../core/records/meddocs/documents.ts';
import { nameAndDose } from './labels.ts';

beforeAll(textsReady);

test.each([
  { ilacAdi: 'Metoject', doz: '15', dozBirimi: 'mg', text: 'Metoject 15 mg' },
  { ilacAdi: 'Metoject', text: 'Metoject' },
  { ilacAdi: 'Concor 5 mg', doz: '5', dozBirimi: 'mg', text: 'Concor 5 mg' },
  { ilacAdi: 'Coumadin 5 mg', doz: '.5', dozBirimi: 'tablet', text: 'Coumadin 5 mg (.5 tablet)' },
  { ilacAdi: 'Levotiron 100', doz: '50', dozBirimi: 'mcg', text: 'Levotiron 100 (50 mcg)' },
  { ilacAdi: 'Trexan 12.5 mg', doz: '2.5', dozBirimi: 'mg', text: 'Trexan 12.5 mg (2.5 mg)' },
])('$text', ({ text, ...fields }) => {
  expect(nameAndDose({ ...yeniIlacTaslagi('document'), ...fields })).toBe(text);
});
