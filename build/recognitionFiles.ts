import { readFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import type { Plugin } from 'vite';
import { RECOGNITION_FILES } from '../src/phone/browser/documents/recognitionFiles.ts';

const read = (source: string) => readFile(createRequire(import.meta.url).resolve(source));

/** Serves the large files of the text recognition straight from their packages. */
export const recognitionFiles = (): Plugin => ({
  name: 'recognition-files',
  async generateBundle() {
    for (const [path, { source }] of RECOGNITION_FILES) {
      this.emitFile({ type: 'asset', fileName: path.slice(1), source: await read(source) });
    }
  },
  configureServer(server) {
    server.middlewares.use(async (request, response, next) => {
      const source = RECOGNITION_FILES.get(request.url?.split('?')[0] ?? '')?.source;
      if (!source) return next();
      if (source.endsWith('js')) response.setHeader('Content-Type', 'text/javascript');
      if (source.endsWith('.wasm')) response.setHeader('Content-Type', 'application/wasm');
      response.end(await read(source));
    });
  },
});
