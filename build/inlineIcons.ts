import * as icons from '@mdi/js';
import type { Plugin } from 'vite';

const paths = new Map(Object.entries(icons));

/**
 * Copies the paths of the icons into the modules that import them. All icons come from one module, which would otherwise
 * put those of every screen into the app's first code.
 */
export const inlineIcons = (): Plugin => ({
  name: 'inline-icons',
  apply: 'build',
  transform: {
    filter: { code: '@mdi/js' },
    handler: (code) => ({
      code: code.replace(/import \{([^}]*)\} from ['"]@mdi\/js['"]/g, (_, names: string) => {
        const constants = names.split(',').map((name) => `${name} = ${JSON.stringify(paths.get(name.trim()))}`);
        return `const ${constants.join()}`;
      }),
      map: null,
    }),
  },
});
