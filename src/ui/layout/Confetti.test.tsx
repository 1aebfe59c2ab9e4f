import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { Confetti } from './Confetti.tsx';

const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** Keeps the page busy while the confetti is taken away, so that a frame is due at once. */
const beBusy = () => {
  const end = performance.now() + 30;
  while (performance.now() < end);
};

test('confetti that ends together with a dialog ends quietly', async () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', false); // with the pauses between its steps that React makes in the app
  const onError = vi.fn((event: Event) => event.preventDefault());
  addEventListener('error', onError);
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  onTestFinished(() => {
    removeEventListener('error', onError);
    vi.unstubAllGlobals();
    root.unmount();
  });
  for (let i = 0; i < 10; i += 1) {
    const dialog = document.body.appendChild(document.createElement('dialog'));
    dialog.showModal();
    root.render(<Confetti />);
    await pause(60);
    dialog.close();
    root.render(<p ref={beBusy} />);
    await pause(60);
    dialog.remove();
  }
  expect(onError).not.toHaveBeenCalled();
});
