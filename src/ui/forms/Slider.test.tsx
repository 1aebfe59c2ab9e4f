/*
 * Drives the slider in a real browser, where the engine itself decides whether a finger slides the
 * thumb or scrolls the page. Real touches go through the DevTools protocol, while the zoom and
 * stopped-scroll cases dispatch their own events because they depend on exact order and time
 * stamps. Each test starts with `open`, which renders a tall page holding the value 60 and hands
 * back spies for both callbacks. `touch` leaves the finger down, so a test can look at the slider
 * in mid-slide before `end` lifts or cancels it.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Slider } from './Slider.tsx';

const browser = cdp() as unknown as { send(command: string, parameters: object): Promise<unknown> };

/** Moves a finger from a tenth of the slider's width by way of these points, given in px from there. */
async function touch(...moves: [x: number, y: number][]) {
  // The protocol counts from the top page's corner, but `getBoundingClientRect` counts from the
  // frame the test runs in, so the frame's offset is added.
  const frame = window.frameElement?.getBoundingClientRect() ?? { left: 0, top: 0 };
  const slider = page.getByRole('slider').element().getBoundingClientRect();
  const [left, top] = [frame.left + slider.left + slider.width / 10, frame.top + slider.top + slider.height / 2];
  for (const [index, [x, y]] of [[0, 0] as const, ...moves].entries())
    await browser.send('Input.dispatchTouchEvent', {
      type: index === 0 ? 'touchStart' : 'touchMove',
      touchPoints: [{ x: left + x, y: top + y }],
    });
}
const end = (type: 'touchEnd' | 'touchCancel') => browser.send('Input.dispatchTouchEvent', { type, touchPoints: [] });

interface PageProps {
  onChange: (value: number) => void;
  onDrag: (value: number | undefined) => void;
}

/** Like the walking screen, it follows the finger with all that shows the value. */
function LongPage({ onChange, onDrag }: PageProps) {
  // Far from the tenth of the width where `touch` lands, so a jump of the thumb can be told from
  // the old value.
  const [value, setValue] = useState(60);
  const [dragged, setDragged] = useState<number>();
  const follow = (to: number | undefined) => {
    onDrag(to);
    setDragged(to);
  };
  const choose = (chosen: number) => {
    onChange(chosen);
    setValue(chosen);
  };
  return (
    <div style={{ height: 3000, paddingTop: 300 }}>
      <Slider
        label="Sensitivity"
        value={dragged ?? value}
        min={0}
        max={100}
        format={String}
        onDrag={follow}
        onChange={choose}
      />
    </div>
  );
}

const aFrame = () => new Promise(requestAnimationFrame);

async function open() {
  const [onChange, onDrag] = [vi.fn(), vi.fn()];
  await render(<LongPage onChange={onChange} onDrag={onDrag} />);
  // The page may still report that the last test has scrolled it, and a finger would seem to stop it.
  await aFrame();
  await aFrame();
  // Longer than the slider's 100 ms scroll gap, within which a touch would count as stopping the
  // page.
  await new Promise((done) => setTimeout(done, 150));
  return { onChange, onDrag, value: () => page.getByRole('slider').element() as HTMLInputElement };
}

test('a finger that scrolls the page moves the slider for a moment, and changes nothing', async () => {
  const { onChange, onDrag, value } = await open();
  await touch([0, -20], [3, -80], [6, -160]);
  await end('touchEnd');
  // The browser has already moved the thumb from 60 to near 10 at the first touch.
  expect(onDrag.mock.calls[0]?.[0]).toBeLessThan(20);
  await expect.poll(() => scrollY).toBeGreaterThan(50);
  expect(value().valueAsNumber).toBe(60);
  expect(onDrag).toHaveBeenLastCalledWith(undefined);
  // Moving the focus can fire a key-up or blur on the slider, which must find no dragged value
  // left over to report.
  await userEvent.tab();
  expect(onChange).not.toHaveBeenCalled();
});

test.each([
  { why: 'two fingers zoom', count: 2, scrolls: false },
  { why: 'one finger stops a scrolling page', count: 1, scrolls: true },
])('when $why, nothing changes, and the next key counts', async ({ count, scrolls }) => {
  const { onChange, value } = await open();
  const target = value();
  const touches = Array.from({ length: count }, (_, identifier) => new Touch({ identifier, target }));
  const scroll = new Event('scroll');
  // All at the same moment, or on a busy machine the page would no longer be scrolling.
  const finger = (type: string, init: object) =>
    target.dispatchEvent(
      Object.defineProperty(new TouchEvent(type, { bubbles: true, ...init }), 'timeStamp', { value: scroll.timeStamp }),
    );
  if (scrolls) dispatchEvent(scroll);
  // `pointerup` comes before `touchend`, so the slider lets go while the gesture still stands;
  // `touchend` then clears it for the key below.
  target.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  finger('touchstart', { touches });
  await page.getByRole('slider').fill('10'); // as the browser moves it
  target.dispatchEvent(new PointerEvent('pointerup', { bubbles: true }));
  finger('touchend', { touches: [] });
  expect(onChange).not.toHaveBeenCalled();
  target.focus();
  await userEvent.keyboard('{ArrowRight}');
  // 61 is 60 plus one step: the ignored 10 is gone from the input too.
  expect(onChange).toHaveBeenCalledExactlyOnceWith(61);
});

test.each(['touchEnd', 'touchCancel'] as const)('a slide counts once, at its %s', async (type) => {
  const { onChange, value } = await open();
  await touch([40, 0], [100, -4]);
  // Waits until the moves have arrived, since the slide must be under way before it ends.
  await vi.waitFor(() => expect(value().valueAsNumber).toBeGreaterThan(30));
  expect(onChange).not.toHaveBeenCalled();
  await end(type);
  await vi.waitFor(() => expect(onChange).toHaveBeenCalledExactlyOnceWith(value().valueAsNumber));
  expect(value().valueAsNumber).toBeLessThan(50);
});

test('a held key counts when it is let go, and a change without one at once', async () => {
  const { onChange, value } = await open();
  value().focus();
  // Three key-downs without a release: 60 becomes 63, held back until the key-up.
  await userEvent.keyboard('{ArrowRight>3}');
  expect(onChange).not.toHaveBeenCalled();
  await userEvent.keyboard('{/ArrowRight}');
  expect(onChange).toHaveBeenCalledExactlyOnceWith(63);
  await page.getByRole('slider').fill('10');
  expect(onChange).toHaveBeenLastCalledWith(10);
});
