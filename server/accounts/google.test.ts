import { randomUUID } from 'node:crypto';
import { exportJWK, generateKeyPair, type JWTPayload, SignJWT } from 'jose';
import { afterAll, describe, expect, test, vi } from 'vitest';
import { startOutsideService } from '../testing/outsideService.ts';
import { startServer } from '../testing/testServer.ts';
import { hashPassword } from './passwords.ts';

const keys = await generateKeyPair('RS256');
const strangersKeys = await generateKeyPair('RS256');
const key = { ...(await exportJWK(keys.publicKey)), kid: 'one', alg: 'RS256' };

/** Google: describes itself, tells its keys, and gives the token that waits for a code. */
const waiting = new Map<string, { token: string }>();
const { url: googleUrl, stop } = await startOutsideService((request, body) => {
  const form = new URLSearchParams(String(body));
  const answers: Record<string, () => object> = {
    '/.well-known/openid-configuration': () => ({
      issuer: 'https://accounts.google.com',
      authorization_endpoint: `${googleUrl}/sign-in`,
      token_endpoint: `${googleUrl}/token`,
      jwks_uri: `${googleUrl}/keys`,
    }),
    '/keys': () => ({ keys: [key] }),
    '/token': () => {
      const code = form.get('code') ?? '';
      const id_token = form.get('client_secret') === 'secret' && form.get('code_verifier') && waiting.get(code)?.token;
      waiting.delete(code);
      return id_token ? { id_token } : { error: 'invalid_grant' };
    },
  };
  return answers[request.url ?? '']?.();
});
afterAll(stop);

const server = await startServer({ googleUrl, googleClientId: 'velmora', googleClientSecret: 'secret' });

const claims = (change: JWTPayload = {}) => ({
  iss: 'https://accounts.google.com',
  aud: 'velmora',
  exp: Math.floor(Date.now() / 1000) + 600,
  email: 'Gunes@example.com',
  email_verified: true,
  name: 'Güneş <i>Ay</i>',
  ...change,
});
const sign = (payload: JWTPayload, { privateKey } = keys) =>
  new SignJWT(payload).setProtectedHeader({ alg: 'RS256', kid: 'one' }).sign(privateKey);
const signInOnPhone = (idToken: string) => server.phone().post('/auth/social/google/native', { idToken });

test('a phone signs in with the token of its Google account, the first time into a new account', async () => {
  const first = await signInOnPhone(await sign(claims()));
  expect(first).toMatchObject({ status: 200, body: { email: 'gunes@example.com', name: 'Güneş <i>Ay</i>' } });
  const again = await signInOnPhone(await sign(claims({ iss: 'accounts.google.com' })));
  expect(again.body.userId).toBe(first.body.userId);
  expect((await server.phone(first.body.token).post('/profile/update', { name: 'Güneş' })).status).toBe(200);
});

test.each<{ change: JWTPayload; why: string }>([
  { change: { aud: 'another-app' }, why: 'made for another app' },
  { change: { iss: 'https://accounts.example.com' }, why: 'of another provider' },
  { change: { exp: 1_700_000_000 }, why: 'expired' },
  { change: { exp: undefined }, why: 'without an end' },
  { change: { email_verified: false }, why: 'with an address that nobody has proven' },
  { change: { email: undefined }, why: 'without an address' },
])('a token $why is refused', async ({ change }) => {
  expect(await signInOnPhone(await sign(claims(change)))).toMatchObject({ status: 400, body: { success: false } });
});

test('a forged token is refused', async () => {
  for (const token of [await sign(claims(), strangersKeys), 'no token', '']) {
    expect(await signInOnPhone(token)).toMatchObject({ status: 400, body: { success: false } });
  }
});

test('an account whose address was never proven loses the password and sessions that somebody gave it', async () => {
  const email = 'once@example.com';
  const stranger = await server.member({ email, passwordHash: await hashPassword('gizli1') });
  const { body } = await signInOnPhone(await sign(claims({ email })));
  expect(body).toMatchObject({ userId: stranger.id, message: expect.stringContaining('kaldırıldı') });
  expect((await stranger.post('/profile/update', { name: 'X' })).status).toBe(401);
  expect((await server.phone().post('/auth/login', { login: email, password: 'gizli1' })).status).toBe(400);

  // Now it is proven: a password set since then stays.
  await server.db
    .updateTable('accounts')
    .set({ passwordHash: await hashPassword('gizli2') })
    .execute();
  await signInOnPhone(await sign(claims({ email })));
  expect((await server.phone().post('/auth/login', { login: email, password: 'gizli2' })).status).toBe(200);
});

describe('in the browser', () => {
  const visit = (path: string, cookie = '') => fetch(server.url + path, { redirect: 'manual', headers: { cookie } });
  const start = (returnTo = `${server.url}/auth/callback`, state = 'of-the-phone') =>
    visit(`/auth/social/google/start?${new URLSearchParams({ redirect_uri: returnTo, state })}`);

  /** Goes to Google and back, up to the address by which the sign-in would end. */
  async function comeBack(change: JWTPayload = {}, returnTo?: string) {
    const started = await start(returnTo);
    const google = new URL(started.headers.get('location') ?? '');
    expect(google.searchParams.get('redirect_uri')).toBe(`${server.url}/auth/social/google/callback`);
    const code = randomUUID();
    const nonce = google.searchParams.get('nonce');
    waiting.set(code, { token: await sign(claims({ nonce, ...change })) });
    const query = new URLSearchParams({ state: google.searchParams.get('state') ?? '', code });
    const cookie = started.headers.get('set-cookie')?.split(';')[0];
    return { path: `/auth/social/google/callback?${query}`, cookie };
  }
  const endOf = (response: Response) => {
    const [address = '', query] = (response.headers.get('location') ?? '').split(/[#?]/);
    return { address, ...Object.fromEntries(new URLSearchParams(query)) } as Record<string, string>;
  };

  test('the sign-in ends at the app, with a session and the state that the phone knows', async () => {
    const { path, cookie } = await comeBack();
    const response = await visit(path, cookie);
    expect(response.headers.get('location')).toContain('/auth/callback#');
    const end = endOf(response);
    expect(end).toMatchObject({ success: '1', provider: 'Google', state: 'of-the-phone', email: 'gunes@example.com' });
    expect(endOf(await visit(path, cookie))).toMatchObject({ success: '0', state: 'of-the-phone' }); // a second time
    expect(server.logged.join()).not.toContain(end.token);

    // Browsers remember the address: the token in it soon ends, and the phone takes another one.
    const rename = (token?: string) => server.phone(token).post('/profile/update', { name: 'Güneş' });
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11 * 60 * 1000 });
    expect((await rename(end.token)).status).toBe(401);
    vi.useRealTimers();
    const { token } = (await server.phone(end.token).post('/auth/renew', {})).body;
    expect((await rename(token)).status).toBe(200);
    expect((await rename(end.token)).status).toBe(401);
  });

  test('a sign-in that somebody else has begun cannot be finished here', async () => {
    const [own, foreign] = [await comeBack(), await comeBack()];
    for (const cookie of ['', own.cookie]) {
      const response = await visit(foreign.path, cookie);
      expect(response.status).toBe(400);
      expect(response.headers.get('content-type')).toContain('text/html');
    }
    const { path, cookie } = await comeBack({ nonce: 'of another sign-in' });
    expect(endOf(await visit(path, cookie))).toMatchObject({ success: '0', message: expect.any(String) });
  });

  test('a cancelled sign-in says so, at the address of the phone app too', async () => {
    const { path, cookie } = await comeBack({}, 'velmora://auth/callback');
    const response = await visit(path.replace(/code=.*/, 'error=access_denied'), cookie);
    expect(endOf(response)).toMatchObject({ address: 'velmora://auth/callback', success: '0', state: 'of-the-phone' });
  });

  test('a start is refused that leads elsewhere, or without a state', async () => {
    expect((await start('https://elsewhere.example/auth/callback')).status).toBe(400);
    expect((await start(`${server.url}/auth/callback/../../`)).status).toBe(400);
    expect((await start(undefined, '')).status).toBe(400);
  });
});

test('without Google the phone is told so', async () => {
  const without = await startServer({ googleUrl });
  const { status, body } = await without.phone().post('/auth/social/google/native', { idToken: 'x' });
  expect({ status, ...body }).toEqual({ status: 400, success: false, message: expect.stringContaining('açık değil') });
  const query = new URLSearchParams({ redirect_uri: 'velmora://auth/callback', state: 'mine' });
  const response = await fetch(`${without.url}/auth/social/google/start?${query}`, { redirect: 'manual' });
  expect(response.headers.get('location')).toMatch(/^velmora:\/\/auth\/callback\?success=0&message=.*&state=mine$/);
});
