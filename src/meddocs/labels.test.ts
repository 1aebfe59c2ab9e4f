import { beforeAll, expect, test } from 'vitest';
import { textsReady } from '../core/i18n/i18n.ts';
import { yeniIlacTaslagi } from '../core/records/meddocs/documents.ts';
import { nameAndDose } from './labels.ts';

beforeAll(textsReady);

test.each([
  { ilacAdi: 'Metoject', doz: '15', dozBirimi: 'mg', text: 'Metoject 15 mg' },
  { ilacAdi: 'Metoject', text: 'Metoject' },
  { ilacAdi: 'Levotiron 100', doz: '100', dozBirimi: 'mcg', text: 'Levotiron 100' },
  { ilacAdi: 'Levotiron 100', doz: '50', dozBirimi: 'mcg', text: 'Levotiron 100, 50 mcg' },
  { ilacAdi: 'Lantus 100 IU/ml', doz: '10', dozBirimi: 'IU', text: 'Lantus 100 IU/ml, 10 IU' },
  { ilacAdi: 'Trexan 12.5 mg', doz: '2.5', dozBirimi: 'mg', text: 'Trexan 12.5 mg, 2.5 mg' },
  { ilacAdi: 'Coumadin 2,5', doz: '2.5', dozBirimi: 'mg', text: 'Coumadin 2,5' },
  { ilacAdi: 'Coumadin 1 mg', doz: '1/2', dozBirimi: 'tablet', text: 'Coumadin 1 mg, 1/2 tablet' },
  { ilacAdi: 'Vitamin B12', doz: 'half a', dozBirimi: 'tablet', text: 'Vitamin B12, half a tablet' },
])('$text', ({ text, ...fields }) => {
  expect(nameAndDose({ ...yeniIlacTaslagi('document'), ...fields })).toBe(text);
});
