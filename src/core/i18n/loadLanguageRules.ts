/** Imported first, so that the thread has a head start. */
new Worker(new URL('./languageRules.worker.ts', import.meta.url), { type: 'module' });
