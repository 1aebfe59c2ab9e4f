import { expect, test } from 'vitest';
import { startServer } from '../testing/testServer.ts';
import { languageOf } from './texts.ts';

const server = await startServer();

const post = async (language: string, path: string, body: object) => {
  const headers = { 'Accept-Language': language, 'Content-Type': 'application/json' };
  return (await fetch(server.url + path, { method: 'POST', headers, body: JSON.stringify(body) })).json();
};

test.each([
  [undefined, null],
  ['*', null],
  ['tr-TR,tr;q=0.9,en;q=0.8', 'tr'],
  ['tr;q=0.2, EN-gb', 'en'],
  ['xx, tr;q=0.5', 'tr'],
  ['xx, tr;q=0', 'en'],
  ['../keys', null],
])('Accept-Language %s means %s', (header, language) => {
  expect(languageOf({ headers: { 'accept-language': header }, query: {} })).toBe(language);
});

test.each([
  ['en', 'Please enter your name.', /^Your Velmora confirmation code: \d{6}$/m, /onay/],
  ['tr', 'Lütfen adını yaz.', /^Velmora onay kodun: \d{6}$/m, /confirmation/],
  ['*', 'Lütfen adını yaz.', /onay kodun: (\d{6}).*confirmation code: \1/s, /\{\{/],
])('refusals and mails follow the language %s', async (language, refusal, mailed, notMailed) => {
  const form = { email: `${crypto.randomUUID()}@example.com`, password: 'secret-1' };
  expect((await post(language, '/register', { ...form, name: '' })).message).toBe(refusal);
  await post(language, '/register', { ...form, name: 'Deniz' });
  const mail = await server.mailTo(form.email);
  expect(mail).toMatch(mailed);
  expect(mail).not.toMatch(notMailed);
});

test("a page follows the app's language before the browser's", async () => {
  const open = async (path: string) =>
    (await fetch(server.url + path, { headers: { 'Accept-Language': 'tr' } })).text();
  const page = await open('/account-deletion?lang=en');
  expect(page).toMatch(/<html lang="en">.*<h1>Delete my account/s);
  expect(page).not.toMatch(/[ışğ]/);
  expect(await open('/account-deletion')).not.toContain('lang="en"');
  expect(await open('/auth/social/google/start?lang=en')).toContain('This sign-in link is not valid.');
  expect(await open('/drelma/gizlilik-kvkk.html?lang=de')).toContain('<html lang="en">');
  expect(await open('/drelma/gizlilik-kvkk.html')).toContain('<html lang="tr">');
});
