import { expect, test } from 'vitest';
import { normalizeSettings } from '../emergency/contactRules.ts';
import { numbersToAskAbout, toForm } from './contactsForm.ts';

const formWith = (...phones: string[]) => {
  const form = toForm(normalizeSettings());
  return { ...form, contacts: form.contacts.map((contact, i) => ({ ...contact, phone: phones[i] ?? '' })) };
};

test.each([
  { typed: '+44 7911 12345', asked: '+44791112345', why: 'lacks a digit' },
  { typed: '0049 1511 234567', asked: '00491511234567', why: 'lacks one in a country with numbers of many lengths' },
  { typed: '+44 7911 123456', asked: undefined, why: 'is whole' },
  { typed: '0555 010 20 30', asked: undefined, why: 'names no country' },
  { typed: '112', asked: undefined, why: 'is an emergency number' },
])('$typed $why', ({ typed, asked }) => {
  const form = formWith('', typed);
  expect(numbersToAskAbout(form, formWith())).toEqual(asked ? [{ number: asked, place: 1 }] : []);
  expect(numbersToAskAbout(form, formWith(asked ?? ''))).toEqual([]);
});
