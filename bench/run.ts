import { execFileSync, spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { cpSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { loadavg, tmpdir } from 'node:os';
import { join } from 'node:path';
import { openStore } from '../server/db/database.ts';
import { buildServices } from '../tests/servicePage.ts';
import { measures } from './measures.ts';
import { startBrowser } from './slowPhone.ts';

// Prints each figure beside its limit and beside that of the last commit which kept it: `npm run bench -- --keep`.
// A word after it measures only what contains it: `npm run bench -- home`.

const FIGURES = join(import.meta.dirname, 'figures.json');
const before = JSON.parse(readFileSync(FIGURES, 'utf8')) as Record<string, number>;
const commit = execFileSync('git', ['log', '-1', '--format=%h', '--', FIGURES], { encoding: 'utf8' }).trim();

const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] as number;

/** Milliseconds for a fixed piece of work: only where they are alike can the figures of two runs be compared. */
function paceOfMachine(): number {
  const start = performance.now();
  createHash('sha256').update(Buffer.alloc(2e8)).digest();
  return performance.now() - start;
}

/** The server as it runs for users: a process of its own, on data of its own. It offers the services beside the app. */
async function startServer(folder: string) {
  const { APP_FOLDER = join(import.meta.dirname, '../dist') } = process.env;
  const appFolder = join(folder, 'app');
  cpSync(APP_FOLDER, appFolder, { recursive: true });
  await buildServices(join(appFolder, 'services'));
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

const asked = process.argv.slice(2).filter((word) => !word.startsWith('--'));
const after: Record<string, number> = {};
let isOver = false;
console.log(`${'what'.padEnd(74)}${'now'.padStart(9)}${'at most'.padStart(9)}${(commit || 'before').padStart(9)}`);
for (const { what, atMost, unit, runs = 7, prepare, measure } of measures) {
  if (!asked.every((word) => what.includes(word))) continue;
  const used = prepare && (await prepare(place));
  const values: number[] = [];
  for (let run = 0; run < runs; run += 1) values.push(await measure(place, used as never));
  await used?.phone.close();
  const value = median(values);
  if (Number.isFinite(value)) after[what] = value; // a run that failed has no figure to keep
  isOver ||= value > atMost;
  const cell = (figure?: number) =>
    (figure === undefined ? '-' : `${Number(figure.toPrecision(3))} ${unit}`).padStart(9);
  console.log(`${what.padEnd(74)}${cell(value)}${cell(atMost)}${cell(before[what])}${value > atMost ? '  over' : ''}`);
}
console.log(
  `load of the machine: ${loadavg().map((load) => load.toFixed(1))}; its pace: ${paceOfMachine().toFixed()} ms`,
);
await browser.close();
await db.destroy();
if (process.argv.includes('--keep')) writeFileSync(FIGURES, `${JSON.stringify(after, null, 2)}\n`);
process.exit(isOver ? 1 : 0);
