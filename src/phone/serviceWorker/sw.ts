// The service worker: keeps the app's files for use without a network.
import { clientsClaim, setCacheNameDetails } from 'workbox-core';
import type { WorkboxPlugin } from 'workbox-core/types.js';
import { ExpirationPlugin } from 'workbox-expiration';
import {
  addPlugins,
  cleanupOutdatedCaches,
  createHandlerBoundToURL,
  type PrecacheEntry,
  precacheAndRoute,
} from 'workbox-precaching';
import { NavigationRoute, registerRoute } from 'workbox-routing';
import { CacheFirst } from 'workbox-strategies';
import { isAnswerFor } from '../fileTypes.ts';
import './pushWorker.ts';

declare const self: {
  __WB_MANIFEST: PrecacheEntry[];
  skipWaiting(): void;
  addEventListener(type: 'message', listener: (event: MessageEvent) => void): void;
};

const onlyRightAnswers = {
  cacheWillUpdate: async ({ request, response }: { request: Request; response: Response }) =>
    isAnswerFor(request.url, response) ? response : null,
};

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

const files = self.__WB_MANIFEST;
/** As large as half the app, so the page asks for it when all else is there. */
const barcodeReader = files.find(({ url }) => url.endsWith('.wasm'));

// Former versions stored wrong answers too. Nothing is taken over from their cache, which is removed.
setCacheNameDetails({ prefix: 'velmora' });
cleanupOutdatedCaches();
clientsClaim(); // so that all this holds for the first visit too

addPlugins([
  onlyRightAnswers,
  {
    // The browser's cache may have kept a damaged answer: the next try finds the right one there.
    fetchDidFail: async ({ request }) => void (await fetch(request.url, { cache: 'reload' }).catch(() => {})),
  },
]);
precacheAndRoute(files.filter((file) => file !== barcodeReader));

// The app's own pages; every other address is the server's.
registerRoute(
  new NavigationRoute(createHandlerBoundToURL('/home.html'), {
    allowlist: [/^\/(\?|$)/, /^\/(auth|payment)\/callback(\?|$)/],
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
