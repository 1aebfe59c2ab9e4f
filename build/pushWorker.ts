import { join } from 'node:path';
import { build, type Plugin, type Rolldown } from 'vite';

const entry = join(import.meta.dirname, '../src/phone/serviceWorker/pushWorker.ts');

/** Bundles the service worker's own code as one classic script, which is all that `importScripts` can load. */
export const pushWorker = (): Plugin => ({
  name: 'push-worker',
  apply: 'build',
  async buildStart() {
    const [bundle] = (await build({
      configFile: false,
      logLevel: 'warn',
      publicDir: false,
      build: { write: false, target: 'es2023', lib: { entry, formats: ['iife'], name: 'pushWorker' } },
    })) as [Rolldown.RolldownOutput];
    this.emitFile({ type: 'asset', fileName: 'push-worker.js', source: bundle.output[0].code });
  },
});
