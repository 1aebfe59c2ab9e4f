import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { textsReady } from '../../core/i18n/i18n.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { contactsToCall, normalizeSettings } from '../emergency/contactRules.ts';
import { HelpButtons } from './HelpButtons.tsx';

test.each([
  { number: '112', shown: ['Call 112', /q=41,29$/], why: 'is only called, and its operator is told the place' },
  {
    number: '15',
    allowLocation: false,
    shown: ['Call 15', /not available$/],
    why: 'is not told a place that is private',
  },
  { number: '0212 555 01 02', allowSms: false, shown: ['Call 02125550102'], why: 'is called without a text' },
  { number: '0555 010 20 30', shown: ['Call 05550102030', 'Send a message', /q=41,29$/], why: 'gets a message too' },
])('$number $why', async ({ number, shown, why, ...options }) => {
  phone.store = memoryStore();
  await textsReady();
  const now = Date.now();
  const help = {
    userId: '7',
    trigger: { zaman: now, ivme: 30, aciklama: '', ownerName: 'Deniz' },
    location: { lat: 41, lon: 29, accuracy: 5, capturedAt: now },
    contacts: contactsToCall(normalizeSettings({ contacts: [{ phone: number, ...options }] })),
    isTapped: false,
  };
  await render(<HelpButtons help={help} />);
  const parts = [...page.getByRole('button').elements(), ...page.getByText(/^EMERGENCY/).elements()];
  const expected = shown.map((text) => expect.stringMatching(text));
  expect(parts.map((part) => part.textContent)).toEqual(expected);
});
