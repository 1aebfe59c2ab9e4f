import { createHash } from 'node:crypto';
import { join } from 'node:path';
import type { Plugin, Rolldown } from 'vite';

const VITES_HELPER = '\0vite/preload-helper.js';
const MODULE = 'virtual:file-hashes';
const PLACE = '__FILE_HASHES__';

export const hashOf = (content: string | Uint8Array) =>
  `sha256-${createHash('sha256').update(content).digest('base64')}`;

/**
 * Lets `src/phone/importCode.ts` carry out each `import()` in place of Vite's own helper, and tells it what the files
 * must contain.
 */
export const importedFiles = (): Plugin => ({
  name: 'imported-files',
  apply: 'build',
  enforce: 'pre',
  resolveId: (id) => (id === MODULE ? `\0${MODULE}` : null),
  load(id) {
    if (id === `\0${MODULE}`) return `export default ${PLACE}`;
    if (id !== VITES_HELPER) return null;
    const ours = join(import.meta.dirname, '../src/phone/importCode.ts');
    return `export { importCode as __vitePreload } from ${JSON.stringify(ours)}`;
  },
});

const isChunk = (file: Rolldown.OutputAsset | Rolldown.OutputChunk) => file.type === 'chunk';
const hashOfFile = (file?: Rolldown.OutputAsset | Rolldown.OutputChunk) =>
  file && hashOf(file.type === 'chunk' ? file.code : file.source);

/** Fills in the hashes, after the last change of any file. */
export const importedFilesHashes = (): Plugin => ({
  name: 'imported-files-hashes',
  apply: 'build',
  enforce: 'post',
  generateBundle: {
    order: 'post',
    handler(_options, bundle) {
      const files = Object.values(bundle);
      const pages = files.filter((file) => file.type === 'asset' && file.fileName.endsWith('.html'));
      const firstPage = String((bundle['index.html'] as Rolldown.OutputAsset).source);

      // The many languages would weigh on the first code. Whoever imports them names their hashes.
      for (const chunk of files.filter(isChunk)) {
        chunk.code = chunk.code.replace(/"(languages[^"]+)"/g, (_, name) => `"${name}#${hashOfFile(bundle[name])}"`);
      }
      const imported = files.filter(
        ({ fileName }) => /^assets.*(js|css)$/.test(fileName) && !firstPage.includes(fileName),
      );
      const hashes = JSON.stringify(Object.fromEntries(imported.map((file) => [file.fileName, hashOfFile(file)])));
      for (const chunk of files.filter(isChunk)) chunk.code = chunk.code.replace(PLACE, () => hashes);

      for (const page of pages as Rolldown.OutputAsset[]) {
        page.source = String(page.source).replace(
          /(?:src|href)="\/(assets[^"]+)"/g,
          (link, name) => `${link} integrity="${hashOfFile(bundle[name])}"`,
        );
      }
    },
  },
});
