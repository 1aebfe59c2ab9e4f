import { execFileSync } from 'node:child_process';
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromium } from 'playwright';
import { createApp } from '../server/app.ts';
import { readSettings } from '../server/settings.ts';
import { findChromium } from '../tests/findChromium.ts';
import { measures } from './measures.ts';

// Prints each figure beside its limit and beside that of the last commit which kept it: `npm run bench -- --keep`.

const FIGURES = join(import.meta.dirname, 'figures.json');
const before = JSON.parse(readFileSync(FIGURES, 'utf8')) as Record<string, number>;
const commit = execFileSync('git', ['log', '-1', '--format=%h', '--', FIGURES], { encoding: 'utf8' }).trim();

const median = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] as number;

const dataFolder = mkdtempSync(join(tmpdir(), 'velmora-bench-'));
const server = await createApp({ ...readSettings({}), dataFolder }, { write: () => {} });
const url = await server.app.listen({ host: 'localhost', port: 0 });
const browser = await chromium.launch({ executablePath: findChromium() });

const after: Record<string, number> = {};
let isOver = false;
console.log(`${'what'.padEnd(64)}${'now'.padStart(9)}${'at most'.padStart(9)}${(commit || 'before').padStart(9)}`);
for (const { what, atMost, unit, runs = 7, measure } of measures) {
  const values: number[] = [];
  for (let run = 0; run < runs; run += 1) values.push(await measure({ browser, url, services: server.services }));
  const value = median(values);
  after[what] = value;
  isOver ||= value > atMost;
  const cell = (figure?: number) =>
    (figure === undefined ? '-' : `${Number(figure.toPrecision(3))} ${unit}`).padStart(9);
  console.log(`${what.padEnd(64)}${cell(value)}${cell(atMost)}${cell(before[what])}${value > atMost ? '  over' : ''}`);
}
await browser.close();
await server.app.close();
rmSync(dataFolder, { recursive: true });
if (process.argv.includes('--keep')) writeFileSync(FIGURES, `${JSON.stringify(after, null, 2)}\n`);
process.exit(isOver ? 1 : 0);
