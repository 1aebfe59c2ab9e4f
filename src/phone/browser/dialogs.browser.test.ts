/*
 * Drives dialogs, toasts and the Back key in a real page. A test queues dialogs, answers them by
 * click, Escape or `backKey.press`, and awaits the promise from `alert`, which resolves once its
 * dialog is closed. The queue, the page and the Back stack are shared, so a dialog left open would
 * stand in the way of the next test.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { backKey } from './backKey.ts';
import { dialogs } from './dialogs.ts';
import { toasts } from './toasts.ts';

const dialog = () => page.getByRole('alertdialog');

afterEach(() => {
  // Runs until nothing holds the Back key. This ends only because a press closes the dialog on
  // top, which then releases its hold.
  while (backKey.press());
});

test('dialogs wait for one another, and each answer reaches its own caller', async () => {
  const heard: string[] = [];
  const say = (word: string) => () => void heard.push(word);
  const first = dialogs.alert('First', 'line one\nline two', [
    { text: 'Leave', style: 'cancel' },
    { text: 'Do it', onPress: say('done') },
  ]);
  const second = dialogs.alert('Second').then(say('second closed'));
  await expect.element(dialog()).toHaveAccessibleName('First');
  // The second dialog has been asked for but must not be in the page yet.
  expect(document.querySelectorAll('dialog')).toHaveLength(1);

  await page.getByRole('button', { name: 'Do it' }).click();
  await first;
  expect(heard).toEqual(['done']);
  await expect.element(dialog()).toHaveAccessibleName('Second');

  await page.getByRole('button', { name: 'OK' }).click();
  await second;
  expect(heard).toEqual(['done', 'second closed']);
  // `false` means that the last dialog has let go of the Back key.
  expect(backKey.press()).toBe(false);
});

test.each([
  { back: 'Escape', press: () => userEvent.keyboard('{Escape}') },
  { back: 'the Back key', press: async () => backKey.press() },
])('$back presses the cancel button, else the only one, else just closes', async ({ press }) => {
  const pressed = vi.fn();
  const button = (text: string, style?: 'cancel') => ({ text, style, onPress: () => pressed(text) });
  // Left and Right are two buttons without a cancel style, so Back may choose neither: no handler
  // runs, yet the promise still resolves.
  const cases = [
    { buttons: [button('Go'), button('Stay', 'cancel')], answer: 'Stay' },
    { buttons: [button('Fine')], answer: 'Fine' },
    { buttons: [button('Left'), button('Right')], answer: undefined },
  ];
  for (const { buttons, answer } of cases) {
    pressed.mockClear();
    const closed = dialogs.alert('Question', '', buttons);
    await expect.element(dialog()).toBeVisible();
    await press();
    await closed;
    expect(pressed.mock.calls).toEqual(answer ? [[answer]] : []);
  }
});

test('while something holds dialogs back, they wait', async () => {
  const release = dialogs.hold?.();
  const closed = dialogs.alert('Update');
  // A dialog that ignored the hold would need a moment to appear, so looking at once would prove
  // nothing.
  await new Promise((resolve) => requestAnimationFrame(resolve));
  expect(dialog().query()).toBeNull();
  release?.();
  await expect.element(dialog()).toHaveAccessibleName('Update');
  backKey.press();
  await closed;
});

test('an open dialog that is set aside takes no tap, Back or turn, and then still wants its answer', async () => {
  const heard: string[] = [];
  const closed = dialogs.alert('Question', '', [{ text: 'Yes', onPress: () => void heard.push('yes') }]);
  await expect.element(dialog()).toHaveAccessibleName('Question');
  const bringBack = dialogs.setAside?.();
  // Set aside, the dialog is no longer modal and has released the Back key.
  expect([document.querySelector('dialog:modal'), backKey.press()]).toEqual([null, false]);
  const other = dialogs.alert('Stopped');
  await expect.element(dialog()).toHaveAccessibleName('Stopped');
  backKey.press();
  await other;
  // Back closed only 'Stopped'. Had it reached 'Question', it would have pressed Yes, the only
  // button there.
  expect(heard).toEqual([]);
  bringBack?.();
  await page.getByRole('button', { name: 'Yes' }).click();
  await closed;
  expect(heard).toEqual(['yes']);
});

test('what is said again while the same message is set aside is shown', async () => {
  const first = dialogs.alert('No network');
  await expect.element(dialog()).toHaveAccessibleName('No network');
  const bringBack = dialogs.setAside?.();
  // Equal plain messages normally share one dialog, but the first is out of sight now, so sharing
  // would leave the user without the message.
  const again = dialogs.alert('No network');
  await page.getByRole('button', { name: 'OK' }).click();
  await again;
  bringBack?.();
  // The first dialog is back and needs an answer of its own; the earlier OK belonged to the
  // second.
  await page.getByRole('button', { name: 'OK' }).click();
  await first;
});

test('when all are closed, those that wait never show, and an urgent one stays', async () => {
  const pressed = vi.fn();
  const closed = Promise.all([
    dialogs.alert('Delete Coumadin?', '', [
      { text: 'No', style: 'cancel' },
      { text: 'Yes', onPress: pressed },
    ]),
    dialogs.alert('Coumadin was deleted'),
  ]);
  // The last argument marks the dialog as urgent, so it outlives `closeAll` both while it waits
  // and while it is open.
  void dialogs.alert('Time for Coumadin', '', [], true);
  await expect.element(dialog()).toHaveAccessibleName('Delete Coumadin?');
  dialogs.closeAll?.();
  // Both promises resolve, even that of the dialog that was never shown, so no caller is left
  // waiting.
  await closed;
  await expect.element(dialog()).toHaveAccessibleName('Time for Coumadin');
  dialogs.closeAll?.();
  expect(dialog().query()).not.toBeNull();
  // Closing all counts as no answer: the deletion must not be confirmed by it.
  expect(pressed).not.toHaveBeenCalled();
});

test('a failing answer does not keep the next dialog away', async () => {
  // The handler's error goes to `reportError`; the mock keeps it from failing the test run and
  // lets the call be counted.
  const report = vi.spyOn(globalThis, 'reportError').mockImplementation(() => {});
  const fail = () => {
    throw new Error('no');
  };
  void dialogs.alert('First', '', [{ text: 'Fail', onPress: fail }]);
  void dialogs.alert('Second');
  await page.getByRole('button', { name: 'Fail' }).click();
  await expect.element(dialog()).toHaveAccessibleName('Second');
  expect(report).toHaveBeenCalledOnce();
});

test('a plain message that repeats itself is read once', async () => {
  const both = Promise.all([dialogs.alert('No steps', 'Walk'), dialogs.alert('No steps', 'Walk')]);
  await page.getByRole('button', { name: 'OK' }).click();
  // One click resolves both promises, since the two calls share a dialog.
  await both;
  expect(document.querySelector('dialog')).toBeNull();
});

test('a toast stands above an open dialog, and the same text lasts longer instead of coming again', async () => {
  vi.useFakeTimers();
  // Vitest numbers the calls of all spies in one sequence, so the last `showPopover` can be
  // compared with the first `showModal`. Without any `showModal` the comparison is with `Infinity`
  // and fails.
  const popover = vi.spyOn(HTMLElement.prototype, 'showPopover');
  const modal = vi.spyOn(HTMLDialogElement.prototype, 'showModal');
  try {
    toasts.show('Saved', 'short');
    await vi.advanceTimersByTimeAsync(100);
    void dialogs.alert('Goal reached');
    toasts.show('Saved', 'short');
    for (let tap = 0; tap < 10; tap++) toasts.show('Well done', 'short');
    const shown = () => document.querySelector<HTMLElement>('[popover]')?.textContent;
    // Counted from the first toast, the checks fall at 3900, 4100 and 8100 ms: 'Saved' still
    // stands, then 'Well done' has followed, then nothing is left. Ten taps have thus made one
    // toast, not a queue of ten.
    await vi.advanceTimersByTimeAsync(3800);
    expect(shown()).toBe('Saved');
    await vi.advanceTimersByTimeAsync(200);
    expect(shown()).toBe('Well done');
    // What was shown last lies on top, whatever its place in the page.
    expect(popover.mock.invocationCallOrder.at(-1)).toBeGreaterThan(modal.mock.invocationCallOrder[0] ?? Infinity);
    await vi.advanceTimersByTimeAsync(4000);
    expect(shown()).toBeUndefined();
  } finally {
    // In `finally`, because `afterEach` does not bring the real timers back and a failure would
    // leave later tests with a clock that stands still.
    vi.useRealTimers();
  }
});
