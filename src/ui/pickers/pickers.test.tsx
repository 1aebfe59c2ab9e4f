import axe from 'axe-core';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import '../theme.css';
import '../../core/i18n/i18n.ts';
import { phone } from '../../phone/index.ts';
import { TextField } from '../forms/TextField.tsx';
import { Modal } from '../layout/Modal.tsx';
import { MenuPicker } from './MenuPicker.tsx';
import { WheelPicker } from './WheelPicker.tsx';

const HOURS = Array.from({ length: 24 }, (_, hour) => `${hour}:00`);

const wheel = () => page.getByRole('listbox');
const inBand = () => page.getByRole('option', { selected: true });
/** What stands in the middle of the wheel, whatever it says of itself. */
const seen = () => {
  const { left, top, width, height } = wheel().element().getBoundingClientRect();
  return document.elementFromPoint(left + width / 2, top + height / 2)?.textContent;
};

async function openWheel(onSelect = vi.fn()) {
  await render(
    <WheelPicker caption="Start" value="8:00" wheels={[{ rows: HOURS, selected: 8 }]} onSelect={onSelect} />,
  );
  await page.getByRole('button', { name: 'Start 8:00' }).click();
  await expect.poll(seen).toBe('8:00');
  return onSelect;
}

test('a wheel opens on the value, turns by key, tap and drag, and hands over the row in its band', async () => {
  const onSelect = await openWheel();
  await Promise.all(document.getAnimations().map(({ finished }) => finished)); // colours are judged in their final state
  const { violations } = await axe.run(document.querySelector('dialog') as Element);
  expect(violations.flatMap(({ nodes }) => nodes.map((node) => node.failureSummary))).toEqual([]);

  await userEvent.keyboard('{ArrowDown}{ArrowDown}{PageDown}{ArrowUp}');
  await expect.element(inBand()).toHaveTextContent('14:00');
  await expect.poll(seen).toBe('14:00');

  await page.getByRole('option', { name: '15:00' }).click();
  await expect.poll(seen).toBe('15:00');

  await userEvent.wheel(wheel(), { delta: { y: 52 * 3 } });
  await expect.element(inBand()).toHaveTextContent('18:00');
  await expect.poll(seen).toBe('18:00');

  await userEvent.keyboard('{End}{ArrowDown}');
  await expect.poll(seen).toBe('23:00');
  wheel().element().scrollTo({ top: 0, behavior: 'instant' }); // by a screen reader that reads the rows
  expect(seen()).toBe('0:00');
  await page.getByRole('button', { name: 'Select' }).click();
  expect(onSelect).toHaveBeenCalledExactlyOnceWith([23]);
  expect(phone.backKey.press()).toBe(false);
});

test('a row that is tapped while the wheel turns comes to rest in the band', async () => {
  await openWheel();
  const row = page.getByRole('option', { name: '10:00' }).element() as HTMLElement;
  row.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  row.click();
  wheel()
    .element()
    .scrollTo({ top: 52 * 12, behavior: 'instant' }); // where the turn ends
  await expect.poll(seen).toBe('10:00');
  await expect.element(inBand()).toHaveTextContent('10:00');
});

test.each([
  { way: 'Cancel', leave: () => page.getByRole('button', { name: 'Cancel' }).click() },
  { way: 'Escape', leave: () => userEvent.keyboard('{Escape}') },
  { way: 'the Back key', leave: async () => void phone.backKey.press() },
  {
    way: 'a tap outside',
    leave: () => page.elementLocator(document.body).click({ position: { x: 5, y: 5 }, force: true }),
  },
])('$way leaves a picker as it was, and the focus returns to its button', async ({ leave }) => {
  const onSelect = await openWheel();
  await userEvent.keyboard('{ArrowDown}');
  await leave();
  await expect.element(wheel()).not.toBeInTheDocument();
  expect(onSelect).not.toHaveBeenCalled();
  await expect.element(page.getByRole('button', { name: 'Start 8:00' })).toHaveFocus();
});

test('a menu chooses at once; a value that it does not know shows as the last option', async () => {
  const onSelect = vi.fn();
  const options = [
    { value: 1, label: 'Every hour' },
    { value: 0, label: 'Off' },
  ];
  await render(<MenuPicker caption="Reminder" options={options} selected={7} onSelect={onSelect} />);
  await page.getByRole('button', { name: 'Reminder Off' }).click();
  await expect.element(page.getByRole('button', { name: 'Off', pressed: true })).toBeVisible();
  await page.getByRole('button', { name: 'Every hour' }).click();
  expect(onSelect).toHaveBeenCalledExactlyOnceWith(1);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});

test('the second tap of a double one chooses nothing', async () => {
  const onSelect = vi.fn();
  await render(
    <MenuPicker caption="Reminder" options={[{ value: 1, label: 'Hourly' }]} selected={1} onSelect={onSelect} />,
  );
  const firstTapAt = performance.now();
  await page.getByRole('button').click();
  const option = await vi.waitUntil(() => document.querySelector<HTMLElement>('dialog button'));
  const tapAt = (value: number) => {
    const touch = new PointerEvent('pointerdown', { bubbles: true, pointerType: 'touch' });
    option.dispatchEvent(Object.defineProperty(touch, 'timeStamp', { value }));
    option.click();
  };
  tapAt(firstTapAt + 250);
  expect(onSelect).not.toHaveBeenCalled();
  tapAt(performance.now() + 350);
  expect(onSelect).toHaveBeenCalledExactlyOnceWith(1);
});

test('nothing closes a sheet while it saves, and its buttons stay in sight under long content', async () => {
  const onClose = vi.fn();
  await render(
    <Modal kind="sheet" title="New drink" locked onClose={onClose} actions={<button type="button">Save</button>}>
      {HOURS.map((hour) => (
        <TextField key={hour} label={hour} value="" onChange={() => {}} />
      ))}
    </Modal>,
  );
  await userEvent.keyboard('{Escape}');
  await userEvent.keyboard('{Escape}');
  phone.backKey.press();
  await expect.element(page.getByRole('dialog', { name: 'New drink' })).toBeVisible();
  expect(onClose).not.toHaveBeenCalled();
  await expect.element(page.getByRole('button', { name: 'Save' })).toBeInViewport({ ratio: 1 });
});

test('a long text opens at its beginning, though its only button is at its end', async () => {
  await render(
    <Modal title="Terms" onClose={vi.fn()}>
      {HOURS.map((hour) => (
        <p key={hour} style={{ minHeight: 80 }}>
          {hour}
        </p>
      ))}
      <button type="button">I agree</button>
    </Modal>,
  );
  await expect.element(page.getByText('0:00', { exact: true })).toBeInViewport({ ratio: 1 });
});
