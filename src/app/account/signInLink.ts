import { request } from '../../core/clients/request.ts';
import { API_URL } from '../../core/config/config.ts';
import { i18n } from '../../core/i18n/i18n.ts';
import { navigationRef } from '../../core/navigation/routes.ts';
import { phone } from '../../phone/index.ts';

/**
 * The link by which a sign-in in the browser returns to the app. It holds the session token: never log it, nor put it
 * into a route.
 */
export const SIGN_IN_CALLBACK = 'velmora://auth/callback';

/** The OAuth `state` of the started web sign-in. Only a link with it signs in, so that nobody can sign others in. */
const STATE_KEY = 've_web_sign_in';

const makeState = () =>
  Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('');

export async function openWebSignIn(): Promise<void> {
  const state = makeState();
  await phone.store.set(STATE_KEY, state);
  const query = new URLSearchParams({
    redirect_uri: phone.links.returnAddress('auth/callback'),
    state,
    lang: i18n.language,
  });
  await phone.links.open(`${API_URL}/auth/social/google/start?${query}`);
}

/** Whether the `state` is that of a sign-in started on this phone. It is valid once. */
export const takeState = (state: string | undefined): Promise<boolean> =>
  phone.store.inTurn(STATE_KEY, async () => {
    const isOurs = Boolean(state) && state === (await phone.store.get(STATE_KEY));
    if (isOurs) await phone.store.remove(STATE_KEY);
    return isOurs;
  });

/** Exchanges the token of the link for a new one, because browsers keep links in their history. */
export async function renewToken(token = ''): Promise<string | undefined> {
  const { data } = await request<{ token?: string }>('/auth/renew', { method: 'POST', body: {}, token });
  return data?.token;
}

let launchLink: Promise<string | null> | undefined;

/** Shared by all who ask at the start of the app, since the phone gives its launch link only once. */
const readLaunchLink = () => {
  launchLink ??= phone.links.takeLaunchLink(SIGN_IN_CALLBACK);
  return launchLink;
};

/** Whether a web sign-in has started the app, and the login screen has not taken it over yet. */
export const isSignInReturning = async (): Promise<boolean> => (await readLaunchLink()) !== null;

/** The link by which a web sign-in has started the app. It is returned once. */
export async function takeReturnedLink(): Promise<string | null> {
  const link = await readLaunchLink();
  launchLink = undefined;
  return link;
}

/** The phone may close the app while its user is at the provider's page. The sign-in then goes on in a new one. */
export async function resumeSignIn(): Promise<void> {
  if (await isSignInReturning()) navigationRef.navigate('Login');
}
