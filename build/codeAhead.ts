import type { Plugin, Rolldown } from 'vite';

/** Has the browser compile a file whole while it fetches it, in a thread of its own, and not piece by piece at first use. */
const COMPILE_WHOLE = '//# allFunctionsCalledOnLoad\n';

/** What whoever is signed in begins with. */
const HOME_MODULES = /src\/home\/(AnaSayfaCanliEntegre\.tsx|useHomeDay\.ts)$/;

/** The page as the service worker serves it: all code is on the phone by then, so that of the home screen comes along. */
export const RETURNING_PAGE = 'home.html';

/** Adds the files that a chunk cannot run without. */
function addFilesOf(chunk: Rolldown.OutputChunk, bundle: Rolldown.OutputBundle, files: Set<string>): void {
  if (files.has(chunk.fileName)) return;
  files.add(chunk.fileName);
  for (const file of chunk.viteMetadata?.importedCss ?? []) files.add(file);
  for (const name of chunk.imports) {
    const imported = bundle[name];
    if (imported?.type === 'chunk') addFilesOf(imported, bundle, files);
  }
}

const linkTo = (file: string) =>
  `<link rel="${file.endsWith('.css') ? 'stylesheet' : 'modulepreload'}" crossorigin href="/${file}">`;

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
      const html = String(page.source);
      const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
      const files = new Set<string>();
      for (const chunk of chunks) {
        chunk.code = COMPILE_WHOLE + chunk.code;
        if (HOME_MODULES.test(chunk.facadeModuleId ?? '')) addFilesOf(chunk, bundle, files);
      }
      const links = [...files].filter((file) => !html.includes(file)).map(linkTo);
      const source = html.replace('</head>', `${links.join('')}$&`);
      this.emitFile({ type: 'asset', fileName: RETURNING_PAGE, source });
    },
  },
});
