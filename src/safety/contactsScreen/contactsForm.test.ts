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
  { typed: '+44 7911 123456', why: 'is whole' },
  { typed: '0532 123 45 6', asked: '0532123456', why: 'lacks a digit at home' },
  { typed: '0532 123 45 67', why: 'is whole at home' },
  { typed: '(0212) 293 12 34', why: 'is a landline' },
  { typed: '07911 123456', country: 'GB', why: 'is whole in the country of somebody else' },
  { typed: '07911 12345', country: 'GB', asked: '0791112345', why: 'lacks a digit there' },
  { typed: '112', why: 'is an emergency number' },
])('$typed $why', ({ typed, asked, country = 'TR' }) => {
  const form = formWith('', typed);
  expect(numbersToAskAbout(form, formWith(), country)).toEqual(asked ? [{ number: asked, place: 1 }] : []);
  expect(numbersToAskAbout(form, formWith(asked ?? ''), country)).toEqual([]);
});
