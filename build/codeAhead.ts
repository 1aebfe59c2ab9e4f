import type { Plugin } from 'vite';
import { HOME_ENTRIES } from './chunkGroups.ts';

/** Has the browser compile a file whole while it fetches it, in a thread of its own, and not piece by piece at first use. */
const COMPILE_WHOLE = '//# allFunctionsCalledOnLoad\n';

/** The page as the service worker serves it: all code is on the phone by then, so that of the home screen comes along. */
export const RETURNING_PAGE = 'home.html';

/** Makes the browser ready for the code that comes next. */
export const codeAhead = (): Plugin => ({
  name: 'code-ahead',
  apply: 'build',
  enforce: 'post',
  generateBundle: {
    order: 'post',
    handler(_options, bundle) {
      const page = bundle['index.html'];
      if (page?.type !== 'asset') return;
      const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
      for (const chunk of chunks) chunk.code = COMPILE_WHOLE + chunk.code;

      const home = new Set(chunks.filter(({ moduleIds }) => moduleIds.some((id) => HOME_ENTRIES.test(id))));
      if (home.size === 0) throw new Error('There is no chunk with the code of the home screen.');
      // A Set visits what is added while it is iterated.
      for (const { imports } of home) for (const chunk of chunks) if (imports.includes(chunk.fileName)) home.add(chunk);
      const isNew = (file: string) => !String(page.source).includes(file);
      const scripts = [...home].map(({ fileName }) => fileName);
      const styles = [...home].reverse().flatMap(({ viteMetadata }) => [...(viteMetadata?.importedCss ?? [])]);
      const links = [
        ...scripts.filter(isNew).map((file) => `<link rel="modulepreload" crossorigin href="/${file}">`),
        ...styles.filter(isNew).map((file) => `<link rel="stylesheet" crossorigin href="/${file}">`),
      ];
      const source = String(page.source).replace('</head>', `${links.join('')}$&`);
      this.emitFile({ type: 'asset', fileName: RETURNING_PAGE, source });
    },
  },
});
