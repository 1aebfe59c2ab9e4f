import { execFileSync, spawn, spawnSync } from 'node:child_process';
import { cpSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { loadavg, tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import { openStore } from '../server/db/database.ts';
import { buildServices } from '../tests/servicePage.ts';
import { type Measure, median, type Place } from './measuring.ts';
import { playRecordings } from './playRecordings.ts';
import { startBrowser } from './slowPhone.ts';

// Prints each figure beside its limit and beside that of the last commit which kept it: `npm run bench -- --keep`.
// A word after it measures only what contains it: `npm run bench -- home`.
// `npm run bench -- recordings <folder>` plays real recordings instead, `npm run bench -- phones` a year with two phones.

if (process.argv[2] === 'recordings') process.exit((await playRecordings(process.argv[3] ?? '.')) ? 0 : 1);

if (process.argv[2] === 'phones') {
  const vitest = join(import.meta.dirname, '../node_modules/vitest/vitest.mjs');
  const config = join(import.meta.dirname, 'twoPhones/vitest.config.ts');
  process.exit(spawnSync(process.execPath, [vitest, 'run', '--config', config], { stdio: 'inherit' }).status ?? 1);
}

/** Each file of `measures/` exports those of one area. */
const measures: Measure[] = [];
for (const file of readdirSync(join(import.meta.dirname, 'measures'))) {
  measures.push(...(await import(`./measures/${file}`)).measures);
}

const FIGURES = join(import.meta.dirname, 'figures.json');
const before = JSON.parse(readFileSync(FIGURES, 'utf8')) as Record<string, number>;
const commit = execFileSync('git', ['log', '-1', '--format=%h', '--', FIGURES], { encoding: 'utf8' }).trim();

/** The floor for which the limits are written. */
const REFERENCE_FLOOR_MS = 360;
/** A timing up to a quarter over its limit is noise. */
const NOISE = 1.25;

/** Milliseconds until a bare React page is usable at a first visit. */
async function measureFloor({ browser, url }: Place): Promise<number> {
  const times: number[] = [];
  for (let run = 0; run < 7; run += 1) {
    const phone = await browser.newPhone();
    const page = await phone.openPage('h2');
    await page.goTo(`${url}/floor/index.html`);
    times.push((await page.usable()) * 1000);
    await phone.close();
  }
  return median(times);
}

/** The server as it runs for users: a process of its own, on data of its own. It offers the services beside the app. */
async function startServer(folder: string) {
  const { APP_FOLDER = join(import.meta.dirname, '../dist') } = process.env;
  const appFolder = join(folder, 'app');
  cpSync(APP_FOLDER, appFolder, { recursive: true });
  await buildServices(join(appFolder, 'services'));
  await build({
    configFile: false,
    logLevel: 'warn',
    root: join(import.meta.dirname, 'floor'),
    base: '/floor/',
    build: { outDir: join(appFolder, 'floor'), emptyOutDir: true },
  });
  const server = spawn(process.execPath, [join(import.meta.dirname, '../server/main.ts')], {
    env: { ...process.env, PORT: '0', DATA_DIR: folder, APP_FOLDER: appFolder },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  process.once('exit', () => server.kill());
  for await (const text of server.stdout) {
    const url = /http:\S+/.exec(String(text))?.[0];
    if (url) return url;
  }
  throw new Error('The server has not started.');
}

const dataFolder = mkdtempSync(join(tmpdir(), 'velmora-bench-'));
process.once('exit', () => rmSync(dataFolder, { recursive: true, force: true }));
const url = await startServer(dataFolder);
const { db } = openStore({ dataFolder }, () => {});
const browser = await startBrowser();
const place = { browser, url, db };

const floorMs = await measureFloor(place);
const scale = floorMs / REFERENCE_FLOOR_MS;
console.log(`floor: ${floorMs.toFixed()} ms; limits in time are scaled by ${scale.toFixed(2)}`);

const asked = process.argv.slice(2).filter((word) => !word.startsWith('--'));
const after: Record<string, number> = { floor: floorMs };
let isOver = false;
console.log(`${'what'.padEnd(74)}${'now'.padStart(9)}${'at most'.padStart(9)}${(commit || 'before').padStart(9)}`);
for (const { what, atMost: limit, unit, runs = 7, prepare, measure } of measures) {
  if (!asked.every((word) => what.includes(word))) continue;
  const atMost = unit === 'kB' ? limit : limit * scale;
  const used = prepare && (await prepare(place));
  const values: number[] = [];
  for (let run = 0; run < runs; run += 1) values.push(await measure(place, used as never));
  await used?.phone.close();
  const value = median(values);
  if (Number.isFinite(value)) after[what] = value; // a run that failed has no figure to keep
  const isTooMuch = value > atMost * (unit === 'kB' ? 1 : NOISE);
  isOver ||= isTooMuch;
  const cell = (figure?: number) =>
    (figure === undefined ? '-' : `${Number(figure.toPrecision(3))} ${unit}`).padStart(9);
  const verdict = isTooMuch ? '  over' : value > atMost ? '  within noise' : '';
  console.log(`${what.padEnd(74)}${cell(value)}${cell(atMost)}${cell(before[what])}${verdict}`);
}
console.log(`load of the machine: ${loadavg().map((load) => load.toFixed(1))}`);
await browser.close();
await db.destroy();
if (process.argv.includes('--keep')) writeFileSync(FIGURES, `${JSON.stringify(after, null, 2)}\n`);
process.exit(isOver ? 1 : 0);
