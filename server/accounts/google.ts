import { createRemoteJWKSet, errors, type JWTPayload, jwtVerify } from 'jose';
import { z } from 'zod';
import { Refusal } from '../http/refusals.ts';
import { codeOf } from '../outside/askOutside.ts';
import type { Settings } from '../settings.ts';

const TIMEOUT_MS = 10_000;

const notOffered = () => new Refusal(400, 'app.server.googleOff');
const notAccepted = (code?: string) => new Refusal(400, 'app.server.googleRefused', { code });
const notReached = (code: string) => new Refusal(503, 'app.server.googleAway', { code });

export interface GoogleUser {
  email: string;
  name: string;
}

const provider = z.object({
  issuer: z.string(),
  authorization_endpoint: z.string(),
  token_endpoint: z.string(),
  jwks_uri: z.string(),
});
const tokens = z.object({ id_token: z.string() });
const proven = z.object({
  email: z.string().trim().toLowerCase(),
  email_verified: z.literal(true),
  name: z.string().optional(),
});

async function ask<T extends z.ZodType>(reply: T, url: string, form?: Record<string, string>): Promise<z.output<T>> {
  const response = await fetch(url, {
    method: form ? 'POST' : 'GET',
    body: form && new URLSearchParams(form),
    signal: AbortSignal.timeout(TIMEOUT_MS),
  }).catch((error) => {
    throw notReached(codeOf(error));
  });
  const code = `HTTP ${response.status}`;
  if (response.status >= 500) throw notReached(code);
  const { success, data } = reply.safeParse(await response.json().catch(() => undefined));
  if (!success) throw notAccepted(code);
  return data;
}

export type Google = ReturnType<typeof openGoogle>;

/** Google as an identity provider: OpenID Connect, with a code that only this server can exchange. */
export function openGoogle({ googleUrl, googleClientId, googleClientSecret }: Settings) {
  let found: Promise<z.output<typeof provider> & { keys: ReturnType<typeof createRemoteJWKSet> }> | undefined;

  function discover() {
    found ??= ask(provider, `${googleUrl}/.well-known/openid-configuration`).then((known) => ({
      ...known,
      keys: createRemoteJWKSet(new URL(known.jwks_uri), { timeoutDuration: TIMEOUT_MS }),
    }));
    found.catch(() => {
      found = undefined; // ask again next time
    });
    return found;
  }

  /** Checks who made a token, for whom and until when. It must name an address that Google has proven. */
  async function readToken(idToken: string, nonce?: string): Promise<GoogleUser> {
    if (!googleClientId) throw notOffered();
    const { issuer, keys } = await discover();
    const { payload } = await jwtVerify(idToken, keys, {
      issuer: [issuer, issuer.replace('https://', '')], // Google writes both
      audience: googleClientId,
      requiredClaims: ['exp'],
      clockTolerance: 60,
    }).catch((error): { payload: JWTPayload } => {
      throw isForged(error) ? notAccepted() : notReached(codeOf(error));
    });
    const user = proven.safeParse(payload);
    if (!user.success || (nonce && payload.nonce !== nonce)) throw notAccepted();
    const { email, name } = user.data;
    return { email, name: name?.trim() || email.replace(/@.*/, '') };
  }

  return {
    readToken,

    /** Where the browser signs in, to come back to `redirect_uri` with a code. */
    async signInAddress(query: { redirect_uri: string; state: string; nonce: string; code_challenge: string }) {
      if (!googleClientId || !googleClientSecret) throw notOffered();
      const address = new URL((await discover()).authorization_endpoint);
      const fixed = { client_id: googleClientId, response_type: 'code', scope: 'openid email profile' };
      const all = { ...fixed, code_challenge_method: 'S256', prompt: 'select_account', ...query };
      for (const [name, value] of Object.entries(all)) address.searchParams.set(name, value);
      return address.href;
    },

    async exchangeCode(form: { code: string; redirect_uri: string; code_verifier: string }, nonce: string) {
      if (!googleClientId || !googleClientSecret) throw notOffered();
      const client = { client_id: googleClientId, client_secret: googleClientSecret };
      const { token_endpoint } = await discover();
      const reply = await ask(tokens, token_endpoint, { ...form, ...client, grant_type: 'authorization_code' });
      return readToken(reply.id_token, nonce);
    },
  };
}

/** True when the token is invalid, false when Google's keys could not be fetched. */
const isForged = (error: unknown) =>
  error instanceof errors.JOSEError && !(error instanceof errors.JWKSTimeout) && error.code !== 'ERR_JOSE_GENERIC';
