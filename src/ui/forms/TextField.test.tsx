import { useState } from 'react';
import { expect, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { TextField } from './TextField.tsx';

const browser = cdp() as unknown as { send(command: string, parameters: object): Promise<unknown> };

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
  for (const text of ['၇', '၇၈']) {
    await browser.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  }
  await browser.send('Input.insertText', { text: '၇၈' });
  await expect.element(field).toHaveValue('+95 9 12378456');
});
