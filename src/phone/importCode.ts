import hashes from 'virtual:file-hashes';
import { fetchFile } from './fetchFile.ts';
import { MissingFile } from './MissingFile.ts';

// In the built app each `import()` goes through here (`build/importedFiles.ts`). A browser may remember until the next
// reload that it could not fetch a module. So all files of an import are fetched first, and checked.

/** Runs the work once for each file, and again after a failure. */
function once(work: (file: string) => Promise<void>): (file: string) => Promise<void> {
  const running = new Map<string, Promise<void>>();
  return (file) => {
    const known = running.get(file);
    if (known) return known;
    const run = work(file);
    running.set(file, run);
    run.catch(() => running.delete(file));
    return run;
  };
}

/** The browser itself loads what the page names. */
const isInPage = (address: string) => document.querySelector(`[src="${address}"], [href="${address}"]`) !== null;

const fetchOnce = once(async (file) => {
  const [name = '', hash = hashes[name]] = file.split('#');
  if (!isInPage(`/${name}`)) await fetchFile(`/${name}`, hash);
});

const applyStyles = once(
  (file) =>
    new Promise((resolve, reject) => {
      const address = `/${file}`;
      if (isInPage(address)) return resolve();
      const link = document.createElement('link');
      link.rel = 'stylesheet';
      link.href = address;
      link.onload = () => resolve();
      link.onerror = () => {
        link.remove();
        reject(new MissingFile(address));
      };
      document.head.append(link);
    }),
);

/** `files`: the module's own and all that it imports, styles in the order in which they hold. */
export async function importCode<T>(load: () => Promise<T>, files: string[] = []): Promise<T> {
  await Promise.all(files.map(fetchOnce));
  await Promise.all(files.filter((file) => file.endsWith('.css')).map(applyStyles));
  return load().catch((cause) => {
    // Lost between the fetch and the import: now only a reload can help, which is what a new version asks for.
    if (!/imported module|module script/.test(String(cause))) throw cause;
    throw new MissingFile(files[0] ?? '', { isGone: true, cause });
  });
}
