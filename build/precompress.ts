import { readdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { brotliCompress, constants } from 'node:zlib';
import type { Plugin } from 'vite';

const compress = promisify(brotliCompress);

/** Writes a Brotli copy (`x.js.br`) beside each file: compressed once here, better than a server could at every request. */
export const precompress = (): Plugin => ({
  name: 'precompress',
  apply: 'build',
  enforce: 'post',
  async writeBundle({ dir = 'dist' }) {
    const files = (await readdir(dir, { recursive: true })).filter((name) =>
      /\.(js|css|svg|html|wasm|mjs)$/.test(name),
    );
    await Promise.all(
      files.map(async (name) => {
        const small = await compress(await readFile(join(dir, name)), {
          // The best quality takes many seconds for the recognition engines and the languages.
          params: {
            [constants.BROTLI_PARAM_QUALITY]: /^(recognition|languages)/.test(name) ? 6 : constants.BROTLI_MAX_QUALITY,
          },
        });
        await writeFile(join(dir, `${name}.br`), small);
      }),
    );
  },
});
