import { flushSync } from 'react-dom';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { type Phone, phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/testing.ts';
import { showScreen } from '../../ui/testing.tsx';
import BarkodGidaEkrani from './BarkodGidaEkrani.tsx';

const [BAR, BREAD, SOUP, TEA] = ['4006381333931', '4006381333948', '5901234123457', '8690504030999'];
const field = (label: string) => page.getByRole('textbox', { name: label, exact: true });

/** The catalogue's replies by barcode, each given when the test wants it. */
const replies = new Map<string, (product: object) => void>();
beforeEach(() => {
  phone.store = memoryStore();
  phone.dialogs = { alert: vi.fn().mockResolvedValue(undefined) };
  vi.stubGlobal('fetch', (address: string) => {
    const { promise, resolve } = Promise.withResolvers<Response>();
    replies.set(new URLSearchParams(address.split('?')[1]).get('barcode') ?? '', (product) =>
      resolve(Response.json({ product })),
    );
    return promise;
  });
  return () => vi.unstubAllGlobals();
});

async function lookUp(code: string) {
  await field('Barcode number').fill(code);
  await userEvent.keyboard('{Enter}');
  await expect.poll(() => replies.has(code)).toBe(true);
}

test('a reply fills what is still empty, and only that of the latest code counts', async () => {
  await showScreen(BarkodGidaEkrani, {});
  await lookUp(BAR);
  await field('Food name').fill('My bar');
  await field('Amount').fill('80 g');
  replies.get(BAR)?.({ name: 'Bar', amount: '40 g', calories: 180 });
  await expect.element(field('Calories')).toHaveValue('360');
  await expect.element(field('Food name')).toHaveValue('My bar');

  await lookUp(BREAD);
  await field('Calories').fill('130');
  replies.get(BREAD)?.({ name: 'Bread', amount: '100 g', calories: 250 });
  await expect.element(field('Food name')).toHaveValue('Bread');
  await expect.element(field('Calories')).toHaveValue('130');
  await expect.element(field('Amount')).toHaveValue('1 serving');

  await lookUp(SOUP);
  await lookUp(TEA);
  replies.get(SOUP)?.({ name: 'Soup', calories: 300 });
  replies.get(TEA)?.({ name: 'Tea', calories: 2 });
  await expect.element(field('Food name')).toHaveValue('Tea');
  const told = vi.mocked(phone.dialogs.alert).mock.calls.map(([, body]) => body?.split(' ')[0]);
  expect(told).toEqual(['Bar', 'Bread', 'Tea']);
});

test('a QR code beside the barcode, or on the package of what was typed, wipes nothing', async () => {
  let read = (_code: string) => {};
  phone.camera = {
    hasBackCamera: async () => true,
    permission: async () => 'granted',
    open(_video, { onInitialized }) {
      onInitialized();
      return { close: () => {}, takePhoto: async () => '' };
    },
  } satisfies Partial<Phone['camera']> as Phone['camera'];
  phone.scanner = {
    scan(_video, _types, onCodes) {
      read = (value) => flushSync(() => onCodes([{ value }]));
      return { remove: () => {} };
    },
  };
  let now = 0;
  vi.spyOn(performance, 'now').mockImplementation(() => (now += 10_000)); // the pause between two codes is over
  await showScreen(BarkodGidaEkrani, {});
  await field('Food name').fill('My soup');
  read('https://soup.example');
  await expect.element(field('Food name')).toHaveValue('My soup');
  read(SOUP);
  await expect.element(field('Barcode number')).toHaveValue(SOUP);
  read('https://soup.example');
  await expect.element(field('Barcode number')).toHaveValue(SOUP);
});
