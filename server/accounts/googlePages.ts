import { createHash, randomBytes } from 'node:crypto';
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { publicUrlOf } from '../http/calls.ts';
import { Refusal, refusalOf } from '../http/refusals.ts';
import { type Language, languageOf } from '../i18n/texts.ts';
import type { Services } from '../services.ts';
import { endSoon } from './sessions.ts';
import { signInWithGoogle } from './signIn.ts';

const COOKIE = 'velmora-google';
const CALLBACK = '/auth/social/google/callback';
const TIMEOUT_S = 15 * 60;

const notStarted = () => new Refusal(400, 'app.server.badSignInLink');
const cancelled = () => new Refusal(400, 'app.server.googleCancelled');

const random = () => randomBytes(32).toString('base64url');

/** A started sign-in. It is kept in an encrypted cookie, so that only the browser that began it can finish it. */
interface Started {
  /** The app's callback address, and the `state` by which the app recognises its own sign-in. */
  returnTo: string;
  appState: string;
  state: string;
  nonce: string;
  verifier: string;
  language: Language;
  endsAt: number;
}

/** Google's sign-in in the browser, for phones without a native one. */
export function addGooglePages(pages: FastifyInstance, services: Services) {
  const { settings, secrets, google } = services;

  const setCookie = (request: FastifyRequest, reply: FastifyReply, value: string, seconds: number) => {
    const secure = publicUrlOf(settings, request).startsWith('https:') ? '; Secure' : '';
    const where = `Path=${CALLBACK}; Max-Age=${seconds}; HttpOnly; SameSite=Lax${secure}`;
    return reply.header('Set-Cookie', `${COOKIE}=${value}; ${where}`);
  };

  const begunBy = (request: FastifyRequest): Started | undefined => {
    const sealed = new RegExp(`(?:^|; )${COOKIE}=([^;]+)`).exec(request.headers.cookie ?? '')?.[1];
    try {
      const started: Started = JSON.parse(secrets.open(sealed ?? ''));
      return started.endsAt > Date.now() ? started : undefined;
    } catch {
      return undefined;
    }
  };

  pages.get('/auth/social/google/start', async (request, reply) => {
    const { redirect_uri: returnTo, state: appState } = request.query as Record<string, unknown>;
    const origins = [publicUrlOf(settings, request), settings.appOrigin].filter(Boolean);
    const isState = typeof appState === 'string' && appState !== '' && appState.length <= 200; // it must fit the cookie
    const allowed = ['velmora://auth/callback', ...origins.map((origin) => `${origin}/auth/callback`)];
    if (typeof returnTo !== 'string' || !allowed.includes(returnTo) || !isState) throw notStarted();
    const started = {
      returnTo,
      appState,
      state: random(),
      nonce: random(),
      verifier: random(),
      language: languageOf(request),
    };
    try {
      const address = await google.signInAddress({
        redirect_uri: publicUrlOf(settings, request) + CALLBACK,
        state: started.state,
        nonce: started.nonce,
        code_challenge: createHash('sha256').update(started.verifier).digest('base64url'),
      });
      const kept: Started = { ...started, endsAt: Date.now() + TIMEOUT_S * 1000 };
      return setCookie(request, reply, secrets.seal(JSON.stringify(kept)), TIMEOUT_S).redirect(address);
    } catch (error) {
      return returnToApp(reply, started, failure(error, request, started.language));
    }
  });

  pages.get(CALLBACK, async (request, reply) => {
    const started = begunBy(request);
    const { state, code } = request.query as Record<string, unknown>;
    if (!started || state !== started.state) throw notStarted();
    setCookie(request, reply, '', 0); // single use
    try {
      if (typeof code !== 'string') throw cancelled();
      const redirect_uri = publicUrlOf(settings, request) + CALLBACK;
      const user = await google.exchangeCode({ code, redirect_uri, code_verifier: started.verifier }, started.nonce);
      const signedIn = await signInWithGoogle(
        { ...services, now: new Date().toISOString(), zone: 'utc', language: started.language },
        user,
      );
      await endSoon(services.db, signedIn.token);
      await services.onDisk();
      return returnToApp(reply, started, { ...signedIn, success: '1', provider: 'Google' });
    } catch (error) {
      return returnToApp(reply, started, failure(error, request, started.language));
    }
  });
}

function failure(error: unknown, request: FastifyRequest, language: Language) {
  const refusal = refusalOf(error as Error);
  if (refusal.isLogged) request.log.error({ err: error }, 'A sign-in with Google failed');
  return { success: '0', message: refusal.messageIn(language) };
}

/** Ends at the app. A page of ours gets the reply behind `#`, so that the token reaches no log. */
function returnToApp(
  reply: FastifyReply,
  { returnTo, appState }: Pick<Started, 'returnTo' | 'appState'>,
  result: object,
) {
  const known = Object.entries({ ...result, state: appState }).filter(([, value]) => value !== null);
  const query = new URLSearchParams(known.map(([name, value]) => [name, String(value)]));
  return reply.redirect(`${returnTo}${returnTo.startsWith('http') ? '#' : '?'}${query}`);
}
