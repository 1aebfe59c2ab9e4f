import type { Installation } from '../contract.ts';
import { MissingFile } from '../MissingFile.ts';
import { noteNewVersion, onNewVersion } from '../newVersion.ts';
import { untilFetched } from '../untilFetched.ts';
import { listen, notifyAll } from './listen.ts';
import { ifNothingIsOpen, untilNothingIsOpen } from './unfinishedWork.ts';
import { subscriptionChanges } from './worker.ts';

const WORKER = '/sw.js';
/** All files of the app together, with some room. */
const SPACE_NEEDED = 5_000_000;

const changes = new Set<() => void>();
const hasWorkers = 'serviceWorker' in (globalThis.navigator ?? {}); // only a secure page has them
let isInstalling = hasWorkers && !navigator.serviceWorker.controller;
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

async function hasSpace(): Promise<boolean> {
  const { quota = Number.POSITIVE_INFINITY, usage = 0 } = (await navigator.storage?.estimate()) ?? {};
  return quota - usage > SPACE_NEEDED;
}

/** Installs the app's present version. The service worker keeps what it has fetched, so the next try goes on there. */
async function install(): Promise<ServiceWorkerRegistration> {
  const { serviceWorker } = navigator;
  try {
    const known = await serviceWorker.getRegistration();
    if (known?.active) await known.update(); // `register` would leave it as it is
    const registration = known?.active ? known : await serviceWorker.register(WORKER);
    if (registration.installing) await stored(registration.installing);
    return registration;
  } catch (cause) {
    // On a full phone each try would fetch the same files in vain.
    if (!(await hasSpace())) throw new Error('There is no space for the files of the app.', { cause });
    throw new MissingFile(WORKER, { cause });
  }
}

async function keepInstalled(): Promise<void> {
  const registration = await untilFetched(install);
  if (registration.waiting && registration.active) noteNewVersion();
}

/** Keeps the app's files on the phone for use without a network, and up to date. */
export async function startInstallation(): Promise<void> {
  if (!hasWorkers) return;
  const { serviceWorker } = navigator;
  let hasVersion = Boolean((await serviceWorker.getRegistration())?.active);
  // A new version takes over all tabs at once.
  listen(serviceWorker, ['controllerchange'], async () => {
    if (!hasVersion) {
      hasVersion = true;
      return;
    }
    if (!isLoadingNewVersion) await untilNothingIsOpen();
    location.reload();
  });
  void serviceWorker.ready.then((registration) => {
    if (isInstalling) subscriptionChanges.put(true); // without a worker there were no pushes
    isInstalling = false;
    notifyAll(changes, undefined);
    listen(registration, ['updatefound'], () => void keepInstalled());
  });
  await keepInstalled();
}

/** Reloads the page with the newest version that the server has. */
async function load(): Promise<void> {
  const registration = await navigator.serviceWorker?.getRegistration();
  isLoadingNewVersion = true;
  try {
    if (registration?.active) await install();
    else if (!(await fetch('/', { cache: 'reload' })).ok) throw new MissingFile('/');
  } catch (cause) {
    isLoadingNewVersion = false;
    throw cause instanceof MissingFile ? cause : new MissingFile('/', { cause });
  }
  if (registration?.waiting) registration.waiting.postMessage({ type: 'SKIP_WAITING' });
  else location.reload();
  await new Promise(() => {}); // holds the lock until the page has gone
}

export const installation: Installation = {
  isInstalling: () => isInstalling,
  onChange(listener) {
    changes.add(listener);
    return { remove: () => void changes.delete(listener) };
  },
  onNewVersion,
  loadNewVersion: () => ifNothingIsOpen(load),
  untilNothingIsOpen,
};
