// The service worker: keeps the app's files for use without a network. `build/serviceWorker.ts` lists them.
import { cacheNames, clientsClaim, setCacheNameDetails } from 'workbox-core';
import type { WorkboxPlugin } from 'workbox-core/types.js';
import { ExpirationPlugin } from 'workbox-expiration';
import { cleanupOutdatedCaches, PrecacheController, PrecacheRoute } from 'workbox-precaching';
import { NavigationRoute, registerRoute } from 'workbox-routing';
import { CacheFirst } from 'workbox-strategies';
import { sleep } from '../../shared/async.ts';
import { fetchFile } from '../fetchFile.ts';
import { isAnswerFor } from '../fileTypes.ts';
import './pushWorker.ts';

interface AppFile {
  url: string;
  revision: string | null;
  integrity: string;
}
interface WorkerEvent {
  waitUntil(work: Promise<unknown>): void;
}
declare const APP_FILES: AppFile[];
declare const self: {
  skipWaiting(): void;
  addEventListener(type: 'install' | 'activate', listener: (event: WorkerEvent) => void): void;
  addEventListener(type: 'message', listener: (event: MessageEvent) => void): void;
};

const onlyRightAnswers = {
  cacheWillUpdate: async ({ request, response }: { request: Request; response: Response }) =>
    isAnswerFor(request.url, response) ? response : null,
};

// Former versions stored wrong answers too: nothing is taken over from their cache, which is removed.
setCacheNameDetails({ prefix: 'velmora' });
cleanupOutdatedCaches();
clientsClaim(); // so that all this holds for the first visit too

const files = APP_FILES; // the build fills in the whole list wherever the name stands
/** As large as half the app, so the page asks for it when all else is there. */
const barcodeReader = files.find(({ url }) => url.endsWith('.wasm'));
const appFiles = files.filter((file) => file !== barcodeReader);

const precache = new PrecacheController();
precache.addToCacheList(appFiles);

const LANES = 3;

/** Takes half as long on a slow line as the controller's own installation, which fetches one file after another. */
async function fetchMissing(): Promise<void> {
  const cache = await caches.open(cacheNames.precache);
  const waiting = [...appFiles];
  const failures: Error[] = [];
  const lane = async () => {
    for (let file = waiting.shift(); file; file = waiting.shift()) {
      const key = precache.getCacheKeyForURL(file.url) as string;
      try {
        if (!(await cache.match(key))) await cache.put(key, await fetchFile(file.url, file.integrity));
      } catch (error) {
        failures.push(error as Error);
        if ((error as Error).name === 'QuotaExceededError') waiting.length = 0; // no other one would fit
      }
    }
  };
  await Promise.all(Array.from({ length: LANES }, lane));
  if (failures[0]) throw failures[0];
}

const LAST_PAUSE_MS = 16_000;

/**
 * What has arrived stays in the cache, so each try fetches the rest. After the last one the page begins anew, which a
 * page of a former version does only when it is opened.
 */
async function install(): Promise<void> {
  for (let pauseMs = 1000; ; pauseMs *= 2) {
    try {
      return await fetchMissing();
    } catch (error) {
      if (pauseMs > LAST_PAUSE_MS || (error as Error).name === 'QuotaExceededError') throw error;
      await sleep(pauseMs);
    }
  }
}

self.addEventListener('install', (event) => event.waitUntil(install()));
self.addEventListener('activate', (event) => event.waitUntil(precache.activate(event)));
registerRoute(new PrecacheRoute(precache));

// The app's own pages; every other address is the server's.
registerRoute(
  new NavigationRoute(precache.createHandlerBoundToURL('/home.html'), {
    allowlist: [/^\/(\?|$)/, /^\/(auth|payment)\/callback(\?|$)/],
  }),
);

/** So a damaged file can be replaced, also one that a former version has stored. */
const reloadable = {
  cachedResponseWillBeUsed: async ({ request, cachedResponse }: { request: Request; cachedResponse?: Response }) =>
    cachedResponse && request.cache !== 'reload' && isAnswerFor(request.url, cachedResponse) ? cachedResponse : null,
};

/** For what is too large, or needed by too few, to fetch for everybody. */
const keepAtFirstUse = (path: RegExp, cacheName: string, maxEntries: number, ...plugins: WorkboxPlugin[]) =>
  registerRoute(
    ({ sameOrigin, url }) => sameOrigin && path.test(url.pathname),
    new CacheFirst({
      cacheName,
      plugins: [onlyRightAnswers, reloadable, new ExpirationPlugin({ maxEntries }), ...plugins],
    }),
  );
keepAtFirstUse(/^\/languages\//, 'languages', 8);
keepAtFirstUse(/^\/recognition\//, 'recognition', 60);
keepAtFirstUse(/^\/assets\/.*\.wasm$/, 'barcodes', 1, {
  requestWillFetch: async ({ request }) => new Request(request, { integrity: barcodeReader?.integrity }),
});

// The app asks for it when the user accepts a new version. Until then open pages go on with their own code.
self.addEventListener('message', ({ data }) => {
  if (data?.type === 'SKIP_WAITING') self.skipWaiting();
});
