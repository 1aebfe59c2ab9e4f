import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { links, receiveLink } from './links.ts';

const home = location.href;
const arriveAt = async (address: string) => {
  history.replaceState(null, '', address);
  await receiveLink();
  const left = location.pathname + location.search + location.hash;
  history.replaceState(null, '', home);
  return left;
};

afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
});

test('a link that comes back leaves the address bar at once and goes to the app that waits, else starts this one', async () => {
  const close = vi.spyOn(window, 'close').mockImplementation(() => {});
  expect(await arriveAt('/auth/callback?a=1#success=1&token=secret')).toBe('/');
  expect(close).not.toHaveBeenCalled();
  const link = 'velmora://auth/callback?a=1&success=1&token=secret';
  expect(await links.takeLaunchLink('velmora://payment/callback')).toBeNull();
  expect(await links.takeLaunchLink('velmora://auth/callback')).toBe(link);
  expect(await links.takeLaunchLink('velmora://auth/callback')).toBeNull();

  const heard = vi.fn();
  const waiting = links.onLink(heard);
  await arriveAt('/payment/callback?success=1');
  waiting.remove();
  expect(heard.mock.calls).toEqual([['velmora://payment/callback?success=1']]);
  expect(close).toHaveBeenCalledOnce();
  expect(await links.takeLaunchLink('velmora://')).toBeNull();
});

test('the link of an invitation mail starts the app with its code, which leaves the address bar', async () => {
  const waiting = links.onLink(() => {});
  expect(await arriveAt('/?davet#kod=ABC-DEF')).toBe('/');
  waiting.remove();
  expect(await links.takeLaunchLink('velmora://davet')).toBe('velmora://davet?kod=ABC-DEF');
});

test('links that come too late after a tap wait together until each was tapped', async () => {
  const open = vi.spyOn(window, 'open').mockReturnValue(null);
  await links.open('https://wa.me/905551112233?text=Help');
  await links.open('https://example.org/pay');
  await links.open('https://example.org/pay');
  expect(page.getByRole('dialog').getByRole('button').elements()).toHaveLength(3);

  const opened = { opener: window };
  open.mockReturnValue(opened as unknown as Window);
  await page.getByRole('button', { name: 'Send a WhatsApp message' }).click();
  await page.getByRole('button', { name: 'Open example.org' }).click();
  expect(open.mock.calls.slice(-2).map(([url]) => url)).toEqual([
    'https://wa.me/905551112233?text=Help',
    'https://example.org/pay',
  ]);
  expect(opened.opener).toBeNull();
  expect(document.querySelector('dialog')).toBeNull();
});

test.each(['javascript:alert(1)', 'market://details', 'data:text/html,x'])('does not open %s', async (url) => {
  expect(await links.canOpen(url)).toBe(false);
  await expect(links.open(url)).rejects.toThrow();
});
