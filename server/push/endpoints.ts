import { type LookupAddress, lookup } from 'node:dns';
import type { LookupFunction } from 'node:net';
import ip from 'ipaddr.js';

const isPublicAddress = (address: string) => ip.process(address).range() === 'unicast';

/** Prevents SSRF: the phone names the endpoint, and the server must not send requests into its own network. */
export function isPublicEndpoint(endpoint: string, standIn?: string): boolean {
  const url = URL.parse(endpoint);
  if (!url || url.username || url.password) return false;
  if (standIn && url.origin === new URL(standIn).origin) return true;
  const host = url.hostname.replace(/^\[|\]$/g, '');
  if (url.protocol !== 'https:') return false;
  if (ip.isValid(host)) return isPublicAddress(host);
  return host.includes('.') && !/\.(local|localhost|internal|lan)\.?$/.test(host);
}

/**
 * A DNS lookup that returns public addresses only. It runs at each connection, because a name can resolve differently
 * the next time.
 */
export const lookupPublic: LookupFunction = (name, options, done) =>
  lookup(name, { ...options, all: true }, (error, found: LookupAddress[] = []) => {
    const [first, ...more] = found.filter(({ address }) => isPublicAddress(address));
    if (!first) return done(error ?? new Error('No public address'), '');
    if (options.all) done(null, [first, ...more]);
    else done(null, first.address, first.family);
  });
