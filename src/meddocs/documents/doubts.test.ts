import { expect, test } from 'vitest';
import { findDoubts } from './doubts.ts';

const xanax = { ilacAdi: 'XANAX', doz: '8.5', not: 'XANAX 8,5 MG 50 TABLET\nGünde 1 x 1' };

test.each([
  { unsure: ['8,5'], doubts: ['dose'], why: 'the decimal sign differs' },
  { unsure: ['XANAX'], doubts: ['name'], why: 'the name' },
  { unsure: ['50', 'Günde', 'TABLET'], doubts: [], why: 'neither name nor dose' },
  { unsure: ['85'], doubts: [], why: 'a word of another medicine, or one that the user has corrected' },
  {
    ilac: { ...xanax, doz: '10/160', not: 'XANAX 10/160MG' },
    unsure: ['10/160MG'],
    doubts: ['dose'],
    why: 'two strengths',
  },
  { ilac: { ...xanax, doz: '50000', not: 'XANAX 50.000IU' }, unsure: ['50.000IU'], doubts: ['dose'], why: 'thousands' },
])('unsure of $unsure, $doubts has to be confirmed: $why', ({ ilac = xanax, unsure, doubts }) => {
  expect(findDoubts(ilac, unsure)).toEqual(doubts);
});
