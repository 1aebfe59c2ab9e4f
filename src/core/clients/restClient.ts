import { type Reply, request } from './request.ts';

/** A reply outside 200 to 299. */
export class HttpError extends Error {
  readonly status: number;
  readonly data: unknown;
  constructor(reply: Reply) {
    super(`HTTP ${reply.status}`);
    this.status = reply.status;
    this.data = reply.data;
  }
}

async function call(method: string, path: string, body?: unknown) {
  const reply = await request(path, { method, body });
  if (!reply.ok) throw new HttpError(reply);
  return { data: reply.data, status: reply.status };
}

/** The resource-style calls: they resolve on a 2xx status and reject on everything else. */
export const RestClient = {
  get: (path: string) => call('GET', path),
  post: (path: string, body?: unknown) => call('POST', path, body),
  put: (path: string, body?: unknown) => call('PUT', path, body),
  delete: (path: string) => call('DELETE', path),
};

export interface ProfileUpdate {
  userId: string;
  username: string;
  name: string;
  email: string;
}

export interface PasswordChange {
  userId: string;
  login: string;
  mevcutSifre: string;
  yeniSifre: string;
}

export const profilBilgileriniGuncelle = async (update: ProfileUpdate) =>
  (await RestClient.post('/profile/update', update)).data;

/** The demo user has no password to change, and is answered without an error like in every call. */
export async function sifreDegistir(change: PasswordChange) {
  const reply = await RestClient.post('/auth/change-password', change);
  if (reply.data === null && reply.status === 200) throw new Error('not answered by the server'); // but by a public network
  if ((reply.data as { success?: boolean } | null)?.success === false) throw new HttpError({ ...reply, ok: false });
  return reply.data;
}
