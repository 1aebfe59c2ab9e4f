import { useState } from 'react';
import { expect, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { TextField } from './TextField.tsx';

const browser = cdp() as unknown as { send(command: string, parameters: object): Promise<unknown> };

/** Types as a keyboard that underlines its word until it is complete. */
async function compose(...steps: string[]) {
  for (const text of steps) {
    await browser.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  }
}

function PhoneField() {
  const [number, setNumber] = useState('+95 9 1456');
  return <TextField label="Phone" type="tel" value={number} onChange={setNumber} />;
}

test('digits of another keyboard are corrected where they stand', async () => {
  await render(<PhoneField />);
  const field = page.getByLabelText('Phone');
  await userEvent.click(field);
  (field.element() as HTMLInputElement).setSelectionRange(7, 7);
  await userEvent.keyboard('၂၃');
  await expect.element(field).toHaveValue('+95 9 123456');
  await compose('၇', '၇၈');
  await browser.send('Input.insertText', { text: '၇၈' });
  await expect.element(field).toHaveValue('+95 9 12378456');
});

/** Shows beside the field what it has been given. */
function CodeField() {
  const [code, setCode] = useState('');
  const keepDigits = (typed: string) => setCode(typed.replace(/\D/g, '').slice(0, 3));
  return <TextField label="Code" inputMode="numeric" value={code} suffix={`Code ${code}.`} onChange={keepDigits} />;
}

test.each([
  { steps: ['١', '١٢', '١٢٣'], shown: '١٢٣', code: '123', why: 'stays while an Arabic keyboard composes it' },
  { steps: ['၁', '၁၂', '၁၂၃', '၁၂၃၄'], shown: '၁၂၃၄', code: '123', why: 'takes no digit too many' },
  { steps: ['1', '12', '12 ', '12 3'], shown: '12 3', code: '123', why: 'takes a blank between them' },
  { steps: ['a', 'ab'], shown: 'ab', code: '', why: 'takes no letters' },
])('a code of three digits $why', async ({ steps, shown, code }) => {
  await render(<CodeField />);
  const field = page.getByLabelText('Code');
  await userEvent.click(field);
  await compose(...steps);
  await expect.element(field).toHaveValue(shown);
  await expect.element(page.getByText(`Code ${code}.`)).toBeVisible();
  await browser.send('Input.insertText', { text: steps.at(-1) });
  await expect.element(field).toHaveValue(code);
});
