import { existsSync, readdirSync } from 'node:fs';
import { basename, join, resolve } from 'node:path';

/** Plays one kind of recordings, or every kind that has a subfolder there. True when all are good enough. */
export async function playRecordings(given: string): Promise<boolean> {
  const folder = resolve(given);
  const results: boolean[] = [];
  for (const file of readdirSync(join(import.meta.dirname, 'recordings')).filter((name) => name.endsWith('.ts'))) {
    const kind = basename(file, '.ts');
    const place = basename(folder) === kind ? folder : join(folder, kind);
    if (!existsSync(place)) continue;
    console.log(`\n${kind}`);
    const { default: play } = await import(`./recordings/${file}`);
    results.push(await play(place));
  }
  if (results.length === 0) console.error(`No known recordings in ${folder}.`);
  return results.length > 0 && results.every(Boolean);
}
