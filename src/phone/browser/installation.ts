import type { Installation } from '../contract.ts';
import { fetchFile } from '../fetchFile.ts';
import { MissingFile } from '../MissingFile.ts';
import { noteNewVersion, onNewVersion } from '../newVersion.ts';
import { untilFetched } from '../untilFetched.ts';
import { listen, notifyAll } from './listen.ts';
import { ifNothingIsOpen, untilNothingIsOpen } from './unfinishedWork.ts';
import { subscriptionChanges } from './worker.ts';

const WORKER = '/sw.js';

const changes = new Set<() => void>();
const hasWorkers = 'serviceWorker' in (globalThis.navigator ?? {}); // only a secure page has them
/** Whether a version of the app, this one or a former one, opens without a network. */
let isInstalled = !hasWorkers || navigator.serviceWorker.controller !== null;
let isLoadingNewVersion = false;

/** Resolves when the worker has stored all files. */
const stored = (worker: ServiceWorker) =>
  new Promise<void>((resolve, reject) => {
    const look = () => {
      if (worker.state === 'redundant') reject(new MissingFile(WORKER));
      else if (worker.state !== 'installing') resolve();
    };
    worker.addEventListener('statechange', look);
    look();
  });

/** A worker whose script came damaged can be active with nothing stored. */
const hasFiles = async () => (await caches.match('/home.html', { ignoreSearch: true })) !== undefined;

/** Installs the app's present version. The service worker keeps what it has fetched, so the next try goes on there. */
async function install(): Promise<ServiceWorkerRegistration> {
  const { serviceWorker } = navigator;
  try {
    const known = await serviceWorker.getRegistration();
    await fetchFile(WORKER, undefined, 'no-cache'); // a silent network would keep the browser itself waiting
    if (known?.active) await known.update(); // `register` would leave it as it is
    const registration = known?.active ? known : await serviceWorker.register(WORKER);
    if (registration.installing) await stored(registration.installing);
    if (!(await hasFiles())) {
      await fetchFile(WORKER, undefined, 'reload'); // or the next try would get the same script from the browser's cache
      throw new Error('The service worker has stored nothing.');
    }
    return registration;
  } catch (cause) {
    throw new MissingFile(WORKER, { cause });
  }
}

const takeOver = (worker: ServiceWorker) => worker.postMessage({ type: 'SKIP_WAITING' });

async function keepInstalled(): Promise<void> {
  const { waiting, active } = await untilFetched(install);
  if (!waiting || !active) return;
  if (isInstalled) noteNewVersion();
  else takeOver(waiting);
}

function setInstalled(isNow: boolean): void {
  isInstalled = isNow;
  notifyAll(changes, undefined);
}

export const untilInstalled = () =>
  new Promise<void>((resolve) => {
    const look = () => {
      if (!isInstalled) return;
      changes.delete(look);
      resolve();
    };
    changes.add(look);
    look();
  });

/** Keeps the app's files on the phone for use without a network, and up to date. */
export async function startInstallation(): Promise<void> {
  if (!hasWorkers) return;
  const { serviceWorker } = navigator;
  const registration = await serviceWorker.getRegistration();
  setInstalled(Boolean(registration?.active) && (await hasFiles()));
  // A version that has just been installed takes over all tabs.
  listen(serviceWorker, ['controllerchange'], async () => {
    if (!isInstalled) {
      setInstalled(true);
      subscriptionChanges.put(true); // without a worker there were no pushes
      return;
    }
    if (!isLoadingNewVersion) await untilNothingIsOpen();
    location.reload();
  });
  void serviceWorker.ready.then((ready) => listen(ready, ['updatefound'], () => void keepInstalled()));
  await keepInstalled();
}

/** Reloads the page with the newest version that the server has. */
async function load(): Promise<void> {
  const registration = await navigator.serviceWorker?.getRegistration();
  isLoadingNewVersion = true;
  try {
    if (registration?.active) await install();
    else await fetchFile('/', undefined, 'reload');
  } catch (cause) {
    isLoadingNewVersion = false;
    throw cause instanceof MissingFile ? cause : new MissingFile('/', { cause });
  }
  if (registration?.waiting) takeOver(registration.waiting);
  else location.reload();
  await new Promise(() => {}); // holds the lock until the page has gone
}

export const installation: Installation = {
  isInstalling: () => !isInstalled,
  onChange(listener) {
    changes.add(listener);
    return { remove: () => void changes.delete(listener) };
  },
  onNewVersion,
  loadNewVersion: () => ifNothingIsOpen(load),
  untilNothingIsOpen,
};
