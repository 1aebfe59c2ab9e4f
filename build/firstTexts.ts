import { readFile } from 'node:fs/promises';
import type { Plugin } from 'vite';

const ENGLISH = new URL('../src/locales/en.json', import.meta.url);

/** What the first and the home screen say; everything else follows before another screen is drawn. */
const SECTIONS = ['common', 'home', 'onboarding', 'auth', 'membership', 'app'];
const SINGLE_TEXTS = [
  ['profile', 'title'],
  ['profileScreen', 'demoUser'],
] as const;

const MODULE = 'virtual:first-texts';

/** `import texts from 'virtual:first-texts'` gives the few English texts that are fetched with the app's first code. */
export const firstTexts = (): Plugin => ({
  name: 'first-texts',
  resolveId: (id) => (id === MODULE ? `\0${MODULE}` : null),
  async load(id) {
    if (id !== `\0${MODULE}`) return null;
    const all = JSON.parse(await readFile(ENGLISH, 'utf8')) as Record<string, Record<string, string>>;
    const texts = {
      ...Object.fromEntries(SINGLE_TEXTS.map(([section, name]) => [section, { [name]: all[section]?.[name] }])),
      ...Object.fromEntries(SECTIONS.map((section) => [section, all[section]])),
    };
    return `export default ${JSON.stringify(texts)}`;
  },
});
