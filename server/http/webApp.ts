import { createHash } from 'node:crypto';
import { readFile } from 'node:fs/promises';
import { join, sep } from 'node:path';
import files from '@fastify/static';
import type { FastifyInstance } from 'fastify';

const contentPolicy = (...scripts: string[]) =>
  [
    "default-src 'none'",
    ["script-src 'self' 'wasm-unsafe-eval'", ...scripts].join(' '),
    "style-src 'self'",
    "img-src 'self' data: blob:",
    "connect-src 'self'",
    "font-src 'self'",
    "media-src 'self' blob:",
    "manifest-src 'self'",
    "worker-src 'self'",
    "form-action 'self'",
    "base-uri 'none'",
    "frame-ancestors 'none'",
  ].join('; ');

export const securityHeaders = {
  'Content-Security-Policy': contentPolicy(),
  'X-Content-Type-Options': 'nosniff',
  'Referrer-Policy': 'no-referrer',
};

/** Addresses that open the app itself; it has no others. */
const pages = ['/auth/callback', '/payment/callback'];

/** The page has a script of its own, which must run also when no file arrives. */
async function pagePolicy(folder: string): Promise<string> {
  const page = await readFile(join(folder, 'index.html'), 'utf8').catch(() => ''); // not built yet
  const hashes = [...page.matchAll(/<script>(.*?)<\/script>/gs)].map(
    ([, script = '']) => `'sha256-${createHash('sha256').update(script).digest('base64')}'`,
  );
  return contentPolicy(...hashes);
}

/** Serves the built app. A file that was compressed when the app was built (`x.js.br`) goes out as it is. */
export async function serveWebApp(app: FastifyInstance, folder: string) {
  const policy = await pagePolicy(folder);
  await app.register(files, {
    root: folder,
    preCompressed: true,
    dotfiles: 'ignore',
    cacheControl: false,
    // The names in assets/ change with their content; everything else must be asked for again.
    setHeaders(reply, path) {
      const isLasting = path.startsWith(join(folder, 'assets') + sep);
      reply.header('Cache-Control', isLasting ? 'public, max-age=31536000, immutable' : 'no-cache');
      if (path.includes('.html')) reply.header('Content-Security-Policy', policy);
    },
  });
  for (const page of pages) app.get(page, (_request, reply) => reply.sendFile('index.html'));
}
