import { type RequestOptions, request } from '../../core/clients/request.ts';

/** The outcome of a call to the backend, as the user is told it. */
export interface Notice {
  title: string;
  body: string;
  /** Succeeded: the screen can go on. */
  done?: true;
  /** The address has not been confirmed with its code yet. */
  unconfirmed?: boolean;
  /** Signed in on a phone where this account has set nothing up yet. */
  isNewPhone?: boolean;
}

export const notice = (title: string, body: string): Notice => ({ title, body });
export const done = (title: string, body: string): Notice => ({ title, body, done: true });

/** The reply of the account calls. Its texts are shown as they come. */
interface AccountReply {
  success?: unknown;
  id?: unknown;
  email?: unknown;
  message?: unknown;
  mailMessage?: unknown;
  msg?: unknown;
  hata?: unknown;
  hadAccount?: unknown;
}

/** A call made before a session exists. */
export const post = <T = AccountReply>(path: string, body: object, options: RequestOptions = {}) =>
  request<T>(path, { method: 'POST', body, withoutSession: true, ...options });

/** A text of a reply; nothing when it says nothing. */
export const textOf = (value: unknown): string | undefined =>
  typeof value === 'string' && value.trim() !== '' ? value : undefined;
