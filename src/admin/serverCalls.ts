import { type RequestOptions, request } from '../core/clients/request.ts';
import { HttpError } from '../core/clients/restClient.ts';
import { type RawRow, textOf } from './rows.ts';

/** Resolves with the reply when it says `success`, and rejects otherwise. With a body it is a POST. */
export async function askServer<Reply = RawRow>(path: string, options: RequestOptions = {}): Promise<Reply> {
  const reply = await request<RawRow>(path, { method: options.body ? 'POST' : 'GET', ...options });
  if (!reply.ok || reply.data?.success !== true) throw new HttpError(reply);
  return reply.data as Reply;
}

const fieldOf = (error: unknown, name: string) =>
  error instanceof HttpError ? textOf((error.data ?? {}) as RawRow, name) : '';

/** The server's own words for a failure; empty when it gave none. */
export const messageOf = (error: unknown) => fieldOf(error, 'message');

export const reasonOf = (error: unknown) => fieldOf(error, 'reason');

export const isForbidden = (error: unknown) => error instanceof HttpError && [401, 403].includes(error.status);
