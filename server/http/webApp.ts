import { join, sep } from 'node:path';
import files from '@fastify/static';
import type { FastifyInstance } from 'fastify';

export const securityHeaders = {
  'Content-Security-Policy': [
    "default-src 'none'",
    "script-src 'self' 'wasm-unsafe-eval'",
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
  ].join('; '),
  'X-Content-Type-Options': 'nosniff',
  'Referrer-Policy': 'no-referrer',
};

/** Addresses that open the app itself; it has no others. */
const pages = ['/auth/callback', '/payment/callback'];

/** Serves the built app. A file that was compressed when the app was built (`x.js.br`) goes out as it is. */
export async function serveWebApp(app: FastifyInstance, folder: string) {
  await app.register(files, {
    root: folder,
    preCompressed: true,
    dotfiles: 'ignore',
    cacheControl: false,
    // The names in assets/ change with their content; everything else must be asked for again.
    setHeaders: (reply, path) =>
      reply.header(
        'Cache-Control',
        path.startsWith(join(folder, 'assets') + sep) ? 'public, max-age=31536000, immutable' : 'no-cache',
      ),
  });
  for (const page of pages) app.get(page, (_request, reply) => reply.sendFile('index.html'));
}
