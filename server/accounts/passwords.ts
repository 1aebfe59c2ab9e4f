import { randomBytes, type ScryptOptions, scrypt, timingSafeEqual } from 'node:crypto';
import { promisify } from 'node:util';
import { Refusal } from '../refusals.ts';

/** 32 MB and some tenths of a second for each guess. */
const COST = { N: 2 ** 15, r: 8, p: 3 };
const NOBODYS_HASH = `scrypt$${COST.N}$${COST.r}$${COST.p}$${'A'.repeat(22)}$${'A'.repeat(43)}`;

/** Not every screen trims a password, and keyboards can spell the same letter differently. */
const normalized = (password: string) => password.trim().normalize('NFKC');

/** Refuses a new password that is too short. */
export function checkNewPassword(password: string): void {
  if ([...normalized(password)].length < 6) throw new Refusal(400, 'Şifreniz en az 6 karakter olmalı.');
}

/** `scrypt$N$r$p$salt$hash`: the cost stands with each hash, so that it can rise later. */
export async function hashPassword(password: string): Promise<string> {
  const salt = randomBytes(16);
  const hash = await derive(password, salt, COST);
  return ['scrypt', COST.N, COST.r, COST.p, salt.toString('base64url'), hash.toString('base64url')].join('$');
}

/** Without a stored hash the answer is no and takes as long, or its time would tell who has an account. */
export async function isPassword(password: string, stored: string | null | undefined): Promise<boolean> {
  const [, N, r, p, salt = '', expected = ''] = (stored ?? NOBODYS_HASH).split('$');
  const hash = await derive(password, Buffer.from(salt, 'base64url'), { N: Number(N), r: Number(r), p: Number(p) });
  return timingSafeEqual(hash, Buffer.from(expected, 'base64url')) && Boolean(stored);
}

const scryptAside = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt);

/** Two at a time, the others wait: Node has four threads for this work, and the store needs them for the disk. */
const lines: Promise<unknown>[] = [Promise.resolve(), Promise.resolve()];

function derive(password: string, salt: Buffer, { N, r, p }: typeof COST): Promise<Buffer> {
  const line = lines.shift() ?? Promise.resolve();
  const hash = line.then(() => scryptAside(normalized(password), salt, 32, { N, r, p, maxmem: 256 * N * r }));
  lines.push(hash.catch(() => {}));
  return hash;
}
