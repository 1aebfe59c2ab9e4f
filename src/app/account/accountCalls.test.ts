import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { sifreDegistir } from '../../core/clients/restClient.ts';
import { takeUpConfig } from '../../core/config/config.ts';
import { LEGAL_DOCUMENTS, openExternalUrl } from '../../core/config/legalDocuments.ts';
import { applyLanguage, textsReady } from '../../core/i18n/i18n.ts';
import { saveBreathSession } from '../../core/records/habits/breathSessions.ts';
import { registerJobs } from '../../core/session/jobs.ts';
import { getUserInfo, setUserInfo, writeSessionKeys } from '../../core/session/session.ts';
import { noteSignOut } from '../../core/session/signOuts.ts';
import { getSyncQueue, syncPendingIfConfigured } from '../../core/sync/syncQueue.ts';
import { aNoticeBoard } from '../../device/testing.ts';
import { phone } from '../../phone/index.ts';
import { memoryStore } from '../../phone/memoryStore.ts';
import { COUNTRY_OPTIONS, type CountryOption } from '../../shared/countries.ts';
import { JOBS } from '../shell/jobs.ts';
import { openAccountDeletion, readAccount, saveUserName } from './accountProfile.ts';
import { AVATAR_OPTIONS } from './avatars.ts';
import { checkCompany, registerCompany } from './companyRegistration.ts';
import { confirmEmail, keepPassword } from './confirmation.ts';
import { redeemInvitation } from './invitation.ts';
import { offerToSetUp } from './newPhone.ts';
import { checkPasswordChange } from './passwordChange.ts';
import { checkReset, requestResetCode, resetPassword } from './passwordReset.ts';
import { register } from './registration.ts';
import { signInWithGoogle, signInWithLink, signInWithPassword } from './signIn.ts';

vi.hoisted(() => vi.stubGlobal('location', { origin: 'https://velmora.test' }));

interface Answer {
  status?: number;
  /** JSON, or a text that is none. */
  body?: unknown;
  /** No answer at all. */
  error?: Error;
}

let sent: { path: string; body: Record<string, unknown>; headers: Record<string, string> }[];

/** A backend that gives every call the same answer. */
const answerWith = ({ status = 200, body = {}, error }: Answer) =>
  vi.stubGlobal('fetch', async (address: string, { body: text, headers }: RequestInit & { headers: never }) => {
    sent.push({ path: address.replace('https://velmora.test', ''), body: JSON.parse(String(text)), headers });
    if (error) throw error;
    return new Response(typeof body === 'string' ? body : JSON.stringify(body), { status });
  });

beforeAll(textsReady);
beforeEach(() => {
  vi.spyOn(console, 'warn').mockReturnValue();
  phone.store = memoryStore();
  sent = [];
});
afterEach(() => {
  phone.googleSignIn = undefined;
});

const reset = { email: ' Ayse@Mail.org ', code: ' 123456 ', password: 'gizli1 ', repeated: 'gizli1 ' };
const company = {
  sirket_adi: 'Deneme',
  vergi_no: '',
  yetkili_ad_soyad: 'Ece',
  yetkili_email: 'ece@firma.example',
  yetkili_telefon: '(212) 000-00 00',
  adres: 'Örnek Sokak 1',
  calisan_sayisi: ' 1.250 ',
};
const person = {
  name: 'Ayşe ',
  email: 'Ayse@Mail.org',
  password: ' gizli1',
  country: COUNTRY_OPTIONS[0] as CountryOption,
  avatar: AVATAR_OPTIONS[0],
};
const calls = {
  signIn: () => signInWithPassword(' ayse ', ' gizli1'),
  register: () => register(person),
  confirm: () => {
    keepPassword('A@b.org ', ' gizli1');
    return confirmEmail('a@b.org', '123456');
  },
  requestCode: () => requestResetCode(reset),
  reset: () => resetPassword(reset),
  company: () => registerCompany(company),
  invite: () => redeemInvitation({ kod: ' abc ', adSoyad: 'Can', sifre: ' gizli1 ' }, false),
};

test.each<{ call: keyof typeof calls; answer: Answer; title: string; body: string }>([
  { call: 'signIn', answer: { status: 401, body: { message: 'Wrong.' } }, title: 'Error', body: 'Wrong.' },
  { call: 'signIn', answer: { status: 500 }, title: 'Error', body: 'An HTTP 500 error occurred.' },
  {
    call: 'signIn',
    answer: { status: 502, body: '<html>' },
    title: 'Data Error',
    body: 'Invalid data was received from the server. HTTP 502',
  },
  { call: 'signIn', answer: {}, title: 'Login failed', body: 'The credentials are incorrect!' },
  {
    call: 'signIn',
    answer: { error: new TypeError('offline') },
    title: 'Connection Error',
    body: 'The server could not be reached. Please try again.',
  },
  {
    call: 'register',
    answer: { status: 503, body: { message: 'Not done.', mailMessage: 'No mail.' } },
    title: 'Error',
    body: 'Not done.\n\nNo mail.',
  },
  { call: 'register', answer: { status: 500 }, title: 'Error', body: 'An HTTP 500 error occurred.' },
  {
    call: 'register',
    answer: { status: 500, body: 'oops' },
    title: 'Data Error',
    body: 'Invalid data was received from the server.',
  },
  {
    call: 'register',
    answer: { body: { success: false } },
    title: 'Error',
    body: 'Registration failed! Please try again.',
  },
  { call: 'confirm', answer: { status: 404, body: { msg: 'Yok.' } }, title: 'Server Error', body: 'Yok.' },
  {
    call: 'confirm',
    answer: {},
    title: 'Error',
    body: 'The code is wrong or has expired. Check it, or ask for a new one.',
  },
  { call: 'requestCode', answer: { body: { success: false, message: 'Sonra.' } }, title: 'Error', body: 'Sonra.' },
  { call: 'reset', answer: { status: 500 }, title: 'Error', body: 'An HTTP 500 error occurred.' },
  { call: 'company', answer: { status: 500, body: '' }, title: 'Server Error', body: 'An HTTP 500 error occurred.' },
  { call: 'company', answer: {}, title: 'Error', body: 'The corporate account could not be created.' },
  {
    call: 'invite',
    answer: { status: 400, body: { hata: 'unread' } },
    title: 'Server Error',
    body: 'An HTTP 400 error occurred.',
  },
  { call: 'invite', answer: { body: { hata: 'Kullanıldı.' } }, title: 'Error', body: 'Kullanıldı.' },
  { call: 'invite', answer: { body: '' }, title: 'Error', body: 'The invite code is not valid or has expired.' },
])('$call answered with $answer says "$title": "$body"', async ({ call, answer, title, body }) => {
  answerWith(answer);
  expect(await calls[call]()).toEqual({ title, body });
});

test.each([
  { reply: {}, body: 'Your account has been created.' },
  { reply: { hadAccount: true }, body: 'You now belong to the company that invited you.' },
])('a used invite code answered with $reply says "$body"', async ({ reply, body }) => {
  answerWith({ body: { success: true, ...reply } });
  expect(await calls.invite()).toMatchObject({ body, done: true });
});

test('what is typed goes out as each call wants it; only a company is registered in the session', async () => {
  await writeSessionKeys([['user-token', 'of somebody else']]);
  answerWith({});
  for (const call of Object.values(calls)) await call();
  const inSession = sent.filter(({ headers }) => 'Authorization' in headers);
  expect(inSession.map(({ path }) => path)).toEqual(['/kurumsal/kayit.php']);
  expect(sent.map(({ body }) => body)).toMatchObject([
    { login: 'ayse', email: 'ayse', password: ' gizli1' },
    { name: 'Ayşe ', email: 'Ayse@Mail.org', password: ' gizli1', country: 'Afghanistan', avatar: 'avatar_runner' },
    { email: 'a@b.org', code: '123456', password: ' gizli1' },
    { email: 'ayse@mail.org' },
    { email: 'ayse@mail.org', code: '123456', newPassword: 'gizli1 ' },
    { ...company, calisan_sayisi: 1250 },
    { kod: ' abc ', adSoyad: 'Can', sifre: ' gizli1 ' },
  ]);
});

test.each([
  { change: { adres: ' ' }, fields: ['adres'], why: 'an empty address' },
  { change: { yetkili_email: 'ece@firma.example ' }, fields: ['yetkili_email'], why: 'a blank behind the address' },
  { change: { yetkili_email: 'ece@firma.' }, fields: ['yetkili_email'], why: 'no ending' },
  { change: { yetkili_telefon: '212 000 00 0' }, fields: ['yetkili_telefon'], why: 'nine digits' },
  { change: { calisan_sayisi: 'abc' }, fields: ['calisan_sayisi'], why: 'no number' },
  { change: { calisan_sayisi: '12.5' }, fields: ['calisan_sayisi'], why: 'half an employee' },
  { change: { calisan_sayisi: '0' }, fields: ['calisan_sayisi'], why: 'nobody' },
  { change: {}, fields: undefined, why: 'nothing: all is well' },
])('a company is refused for $why', ({ change, fields }) => {
  expect(checkCompany({ ...company, ...change })?.fields).toEqual(fields);
});

test.each([
  { current: 'old', changed: ' ', repeated: '', reason: 'passwordMissing' },
  { current: 'old', changed: ' 12345 ', repeated: ' 12345 ', reason: 'passwordShort' },
  { current: 'old', changed: '123456', repeated: '123456 ', reason: 'passwordMismatch' },
  { current: 'old', changed: ' 123456', repeated: ' 123456', reason: undefined },
])('a change to "$changed" and "$repeated" is refused as $reason', ({ reason, ...form }) => {
  expect(checkPasswordChange(form)?.reason).toBe(reason);
});

test('a reset speaks of differing passwords before short ones', () => {
  expect(checkReset({ ...reset, password: '12345', repeated: '54321' })?.fields).toEqual(['repeated']);
  expect(checkReset({ ...reset, password: '12345', repeated: '12345' })?.fields).toEqual(['password']);
  expect(checkReset({ ...reset, code: ' ' })?.fields).toEqual(['code']);
  expect(checkReset(reset)).toBeNull();
});

test.each([
  { who: 'is signed in', use: () => writeSessionKeys([['user-token', 'secret']]) },
  { who: 'was signed out by the server', use: () => writeSessionKeys([['userId', '7']]) },
  {
    who: 'has entered something in the demo',
    use: () => saveBreathSession({ userId: '0', presetKey: 'calm', cycleCount: 4, totalSeconds: 60 }),
  },
  { who: 'has only looked around', use: async () => {}, country: person.country.name },
])('a registration leaves alone who $who on this phone', async ({ use, country = null }) => {
  answerWith({ body: { success: true } });
  await use();
  expect((await register(person)).done).toBe(true);
  expect(await phone.store.get('userCountry')).toBe(country);
});

test('a new name is there at once, and waits for a backend that is away, but not for one that refuses it', async () => {
  const rename = async (id: string, name: string) => {
    await setUserInfo({ id, email: `${id}@firma.example`, name: 'Ece', sirketId: '1001' });
    await saveUserName(await readAccount(), name);
  };
  answerWith({ status: 400 });
  await rename('1006', 'x'.repeat(300));
  await expect.poll(() => sent.length).toBe(1);
  answerWith({ error: new TypeError('offline') });
  await rename('1007', 'Ece Kaya');
  expect(await getUserInfo()).toMatchObject({ id: '1007', name: 'Ece Kaya', sirketId: '1001' });
  await expect.poll(getSyncQueue).toMatchObject([{ endpoint: '/profile/update', payload: { name: 'Ece Kaya' } }]);

  answerWith({ body: { success: true } });
  await writeSessionKeys([
    ['user-token', 'secret'],
    ['userId', '1007'],
  ]);
  await rename('1007', 'Ece Demir');
  await expect.poll(() => sent.at(-1)?.body.name).toBe('Ece Demir');
  await syncPendingIfConfigured();
  expect(sent.at(-1)?.body.name, 'the former name is not sent after it').toBe('Ece Demir');
});

test('the page of a public network is no answer to a change of the password', async () => {
  const change = { userId: '7', login: 'ayse', mevcutSifre: 'gizli1', yeniSifre: 'yeni-1' };
  answerWith({ body: '<html>' });
  await expect(sifreDegistir(change)).rejects.toThrow();
  answerWith({ body: { success: true } });
  await sifreDegistir(change);
});

test('whoever leaves finds the page for it, else a mail, else the address to write to', async () => {
  phone.VelmoraAppConfig = { getConstantsMap: () => ({ supportEmail: 'destek@velmora.test' }) };
  takeUpConfig();
  const alert = vi.spyOn(phone.dialogs, 'alert').mockResolvedValue();
  const open = vi.fn<typeof phone.links.open>().mockResolvedValueOnce().mockRejectedValue(new Error('no app'));
  phone.links = { ...phone.links, open, canOpen: async () => true };
  await openAccountDeletion();
  expect(open.mock.calls).toEqual([['https://velmora.test/account-deletion?lang=en']]);
  await openAccountDeletion();
  expect(open).toHaveBeenLastCalledWith('mailto:destek@velmora.test?subject=Velmora%20hesap%20silme%20talebi');
  expect(alert.mock.lastCall?.[1]).toMatch(/\n\ndestek@velmora\.test$/);

  await openExternalUrl(LEGAL_DOCUMENTS[0]?.url ?? '');
  expect(open).toHaveBeenLastCalledWith('https://velmora.test/drelma/gizlilik-kvkk.html?lang=en');
  expect(alert.mock.lastCall?.[0]).toBe('The link could not be opened');
});

test('what a new phone lacks is said again in the first other language, and to nobody else', async () => {
  const said: string[] = [];
  vi.spyOn(phone.dialogs, 'alert').mockImplementation(async (title) => void said.push(title));
  await offerToSetUp();
  noteSignOut();
  await applyLanguage('de');
  expect(said).toEqual(['To set up on this phone']);

  await applyLanguage('en');
  await offerToSetUp();
  await Promise.all([applyLanguage('de'), applyLanguage('en')]); // a slip of the finger
  for (const language of ['tr', 'de', 'en']) await applyLanguage(language);
  expect(said.slice(1)).toEqual(['To set up on this phone', 'Bu telefonda kurulacaklar']);
});

describe('a sign-in', () => {
  const account = { token: 'secret', email: 'ece@firma.example', userId: 1007, name: 'Ece' };
  const rights = { role: 'user', userType: 'corporate_manager', sirketId: '1001', kurumsalUye: true };

  test('stores who it is, with the rights that open the employer screens', async () => {
    await setUserInfo({ id: '1007', email: account.email, kilo: 61, boy: 168 }); // from before the session ended
    answerWith({ body: { ...account, ...rights } });
    expect(await signInWithPassword(account.email, 'gizli1')).toMatchObject({ done: true, title: 'Success' });
    expect(await getUserInfo()).toMatchObject({ id: '1007', name: 'Ece', ...rights, kilo: 61, demo: false });
    expect(await phone.store.getMany(['user-token', 'userToken'])).toEqual(['secret', 'secret']);
  });

  test.each([
    { before: '7', left: 0, why: 'another account had the phone until its session ended' },
    { before: '1007', left: 1, why: 'it is the same one' },
  ])('leaves $left of the notices on the screen, as $why', async ({ before, left }) => {
    registerJobs(JOBS);
    const notices = aNoticeBoard();
    notices.shown.push({ channelId: '', title: 'Velmora', message: 'Take your Aspirin.' });
    await setUserInfo({ id: before, email: 'can@mail.org' });
    answerWith({ body: account });
    await signInWithPassword(account.email, 'gizli1');
    // Depending on the hour, the sign-in brings a reminder of its own.
    expect(notices.shown.filter(({ message }) => message.includes('Aspirin'))).toHaveLength(left);
  });

  describe('on the web', () => {
    /** Opens the page of the provider. Returns the link by which it comes back. */
    async function openProvider() {
      const open = vi.fn<typeof phone.links.open>().mockResolvedValue();
      phone.links = { ...phone.links, open };
      expect(await signInWithGoogle()).toBeNull(); // no sign-in on the phone itself
      const { pathname, searchParams } = new URL(open.mock.calls[0]?.[0] ?? '');
      expect(pathname).toBe('/auth/social/google/start');
      expect(searchParams.get('redirect_uri')).toBe('https://velmora.test/auth/callback');
      const state = searchParams.get('state') ?? '';
      return (answer: Record<string, string>) =>
        `velmora://auth/callback?${new URLSearchParams({ state, provider: 'Google', ...answer })}`;
    }
    const success = { ...account, userId: '1007', success: '1' };
    const refused = { title: 'Connection Error', body: 'Social sign-in could not be completed.' };

    test('counts once, and its token is exchanged for one that no browser remembers', async () => {
      answerWith({ body: { success: true, token: 'fresh' } });
      const link = await openProvider();
      expect(await signInWithLink(link(success))).toMatchObject({ done: true, body: 'Google account signed in.' });
      expect(sent[0]).toMatchObject({ path: '/auth/renew', headers: { Authorization: 'Bearer secret' } });
      expect(await phone.store.get('user-token')).toBe('fresh');
      expect(await signInWithLink(link(success))).toEqual(refused);
    });

    test('shows what the backend has to say about the account', async () => {
      answerWith({ body: { success: true, token: 'fresh' } });
      const link = await openProvider();
      const notice = await signInWithLink(link({ ...success, message: 'Your contacts were removed.' }));
      expect(notice).toMatchObject({ done: true, body: 'Your contacts were removed.' });
    });

    test('that others have begun neither signs in nor says a word of theirs', async () => {
      const link = await openProvider();
      expect(await signInWithLink(link({ ...success, state: 'made up' }))).toEqual(refused);
      expect(await signInWithLink(link({ success: '0', message: 'Call 0900!', state: '' }))).toEqual(refused);
      expect(await phone.store.get('user-token')).toBeNull();
    });

    test('that did not work says why, if there is a reason', async () => {
      const failed = async (answer: object) => signInWithLink((await openProvider())({ success: '0', ...answer }));
      expect(await failed({ message: 'Not now' })).toEqual({ title: 'Error', body: 'Not now' });
      expect(await failed({})).toBeNull();
      expect(await signInWithLink('velmora://payment/callback?success=1')).toBeNull();
    });
  });

  test('with the phone’s own Google account needs no browser, and can be cancelled', async () => {
    const open = vi.fn();
    phone.links = { ...phone.links, open };
    const signIn = vi
      .fn()
      .mockResolvedValueOnce({ type: 'cancelled' })
      .mockResolvedValue({ type: 'success', idToken: 'id' });
    phone.googleSignIn = { configure: () => {}, hasPlayServices: async () => {}, signOut: async () => {}, signIn };
    answerWith({ body: account });
    expect(await signInWithGoogle()).toBeNull();
    expect(await signInWithGoogle()).toMatchObject({ done: true, body: 'Signed in with Google.' });
    expect(sent.map(({ path }) => path)).toContain('/auth/social/google/native');
    expect(open).not.toHaveBeenCalled();
  });
});
