import { type ChildProcess, spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { findChromium } from '../tests/findChromium.ts';
import type { CallService } from '../tests/servicePage.ts';

// Chromium as a slow phone, spoken to directly. A test runner listens to all that a page does, for which the browser
// takes a fifth more time; here nothing is asked of it that a phone would not do.

type Answer = { id?: number; error?: { message: string }; result?: unknown };

export async function startBrowser() {
  const profile = mkdtempSync(join(tmpdir(), 'velmora-browser-'));
  const options = ['--headless=new', '--no-sandbox', '--no-first-run', '--disable-background-networking'];
  const browser = spawn(findChromium() ?? '', [...options, '--remote-debugging-port=0', `--user-data-dir=${profile}`], {
    stdio: ['ignore', 'ignore', 'pipe'],
  });
  const socket = new WebSocket(await addressOf(browser));
  await new Promise((resolve) => socket.addEventListener('open', resolve));
  const waiting = new Map<number, PromiseWithResolvers<unknown>>();
  let last = 0;
  socket.addEventListener('message', ({ data }) => {
    const { id = 0, error, result } = JSON.parse(String(data)) as Answer;
    if (error) waiting.get(id)?.reject(new Error(error.message));
    else waiting.get(id)?.resolve(result);
    waiting.delete(id);
  });
  const send = <Result>(method: string, params: object = {}, sessionId?: string): Promise<Result> => {
    last += 1;
    const answer = Promise.withResolvers<unknown>();
    waiting.set(last, answer);
    socket.send(JSON.stringify({ id: last, method, params, sessionId }));
    return answer.promise as Promise<Result>;
  };
  return {
    /** A phone of its own: nothing is stored on it yet. */
    newPhone: async () => {
      const { browserContextId } = await send<{ browserContextId: string }>('Target.createBrowserContext');
      return {
        openPage: (sign?: string) => openPage(send, browserContextId, sign),
        close: () => send('Target.disposeBrowserContext', { browserContextId }),
      };
    },
    async close() {
      await send('Browser.close').catch(() => {});
      await new Promise((resolve) => (browser.exitCode === null ? browser.once('exit', resolve) : resolve(null)));
      rmSync(profile, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

export type Phone = Awaited<ReturnType<Awaited<ReturnType<typeof startBrowser>>['newPhone']>>;
type Send = <Result>(method: string, params?: object, sessionId?: string) => Promise<Result>;

async function addressOf({ stderr }: ChildProcess): Promise<string> {
  for await (const text of stderr ?? []) {
    const address = /ws:\S+/.exec(String(text))?.[0];
    if (!address) continue;
    stderr?.resume();
    return address;
  }
  throw new Error('Chromium has not started.');
}

/** What a page notes of itself. */
interface Noted {
  /** The tasks of more than 50 ms, as start and length. */
  tasks: [start: number, length: number][];
  /** When something that fits the sign first appeared. */
  shownAt: number;
}
declare global {
  var noted: Noted;
}

function takeNotes(sign: string): void {
  globalThis.noted = { tasks: [], shownAt: 0 };
  new PerformanceObserver((list) => {
    for (const { startTime, duration } of list.getEntries()) noted.tasks.push([startTime, duration]);
  }).observe({ type: 'longtask', buffered: true });
  new MutationObserver((_, observer) => {
    if (!document.querySelector(sign)) return;
    noted.shownAt = performance.now();
    observer.disconnect();
  }).observe(document, { childList: true, subtree: true });
}

/** Milliseconds after which the sign was there and no task over 50 ms ran for half a second; 0 while that is open. */
function usableAt(): number {
  if (!globalThis.noted?.shownAt) return 0;
  const tasks = noted.tasks.toSorted(([a], [b]) => a - b);
  let usable = noted.shownAt;
  for (const [start, length] of tasks) if (start < usable + 500) usable = Math.max(usable, start + length);
  return performance.now() > usable + 600 ? usable : 0;
}

const inPage = (work: (...values: never[]) => unknown, ...values: unknown[]) =>
  `(${work})(...${JSON.stringify(values)})`;
const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

/** A page at 390 x 844 with the processor slowed four times. */
async function openPage(send: Send, browserContextId: string, sign = 'h1') {
  const { targetId } = await send<{ targetId: string }>('Target.createTarget', {
    url: 'about:blank',
    browserContextId,
  });
  const { sessionId } = await send<{ sessionId: string }>('Target.attachToTarget', { targetId, flatten: true });
  const ask = <Result>(method: string, params: object = {}) => send<Result>(method, params, sessionId);
  await ask('Emulation.setDeviceMetricsOverride', { width: 390, height: 844, deviceScaleFactor: 1, mobile: false });
  await ask('Emulation.setCPUThrottlingRate', { rate: 4 });
  await ask('Page.enable');
  await ask('Page.addScriptToEvaluateOnNewDocument', { source: inPage(takeNotes, sign) });

  /** Runs a function in the page and returns what it answers there. */
  const run = async <Values extends unknown[], Result>(
    work: (...values: Values) => Result,
    ...values: Values
  ): Promise<Awaited<Result>> => {
    const expression = inPage(work as never, ...values);
    const { result, exceptionDetails } = await ask<{ result: { value: never }; exceptionDetails?: object }>(
      'Runtime.evaluate',
      { expression, awaitPromise: true, returnByValue: true, userGesture: true },
    );
    if (exceptionDetails) throw new Error(`In the page: ${JSON.stringify(exceptionDetails)}`);
    return result.value;
  };
  const until = async <Values extends unknown[], Result>(
    work: (...values: Values) => Result,
    ...values: Values
  ): Promise<NonNullable<Awaited<Result>>> => {
    for (let patience = 200; patience > 0; patience -= 1) {
      const found = await run(work, ...values);
      if (found) return found;
      await pause(150);
    }
    throw new Error(`Never happened in the page: ${work}`);
  };
  return {
    run,
    /** Sends a DevTools command. */
    ask,
    /** Runs it again and again until it answers something. */
    until,
    goTo: (url: string) => ask('Page.navigate', { url }),
    async goOffline() {
      await ask('Network.enable');
      await ask('Network.emulateNetworkConditions', {
        offline: true,
        latency: 0,
        downloadThroughput: -1,
        uploadThroughput: -1,
      });
    },
    /** Seconds until the page is usable. It is left in peace until then. */
    async usable(): Promise<number> {
      await pause(1500);
      return (await until(usableAt)) / 1000;
    },
    /** Waits until the start-up jobs have fetched their code, so that a screen's time does not include theirs. */
    settled: () => until(() => globalThis.noted?.shownAt > 0 && performance.now() > noted.shownAt + 5000),
    /** The services of the app, on the page that offers them. */
    async services(url: string): Promise<CallService> {
      await ask('Page.navigate', { url: `${url}/services/page.html` });
      await until(() => 'callService' in globalThis);
      return (name, ...values) => run((called, given) => callService(called, given), name as string, values) as never;
    },
    close: () => send('Target.closeTarget', { targetId }),
  };
}

export type Page = Awaited<ReturnType<typeof openPage>>;
