/**
 * Builds a language's catalogue from numbered lines.
 *
 *   node src/locales/build.ts lines <code> [--open] [section ...]   prints what there is to translate
 *   node src/locales/build.ts add <code> < lines.txt                takes lines in: number, tab, text
 *   node src/locales/build.ts check [code ...]                      runs the rules
 *
 * A line that breaks a rule is named and left out, so only such lines go back to the translator. A text that rightly
 * reads as in English (a loanword) is confirmed with "=" before it. English itself is edited in en.json, and a new text
 * then shows under `lines <code> --open` in every language.
 */
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import {
  type Catalogue,
  faultsOf,
  faultsOfText,
  inCatalogue,
  isShared,
  leavesOf,
  type Notes,
  pathOf,
  placesOf,
  sourceOf,
  type Tree,
} from './rules.ts';

const fileOf = (name: string) => new URL(`${name}.json`, import.meta.url);
const read = (name: string) => (existsSync(fileOf(name)) ? JSON.parse(readFileSync(fileOf(name), 'utf8')) : {});
const write = (name: string, data: unknown) => writeFileSync(fileOf(name), `${JSON.stringify(data, null, 2)}\n`);

const english: Tree = read('en');
const notes: Notes = read('keys');
const texts = leavesOf(english).map(([place, text]) => ({ path: pathOf(place), text }));

const catalogueOf = (code: string): Catalogue => ({ code, tree: read(code), supplement: read(`${code}.extra`) });

/** Path -> translation, wherever the language holds it. */
function translationsOf({ code, tree, supplement }: Catalogue) {
  const places = placesOf(english, notes, code);
  const held = leavesOf(tree).filter(([place]) => places.get(place) === 'translated');
  return new Map([...Object.entries(supplement), ...held.map(([place, text]) => [pathOf(place), text] as const)]);
}

function printLines(code: string, wanted: string[], onlyOpen: boolean) {
  const translations = translationsOf(catalogueOf(code));
  texts.forEach(({ path, text }, index) => {
    if (wanted.length > 0 && !wanted.some((section) => path === section || path.startsWith(`${section}.`))) return;
    const translation = translations.get(path);
    if (onlyOpen && translation) return;
    const source = sourceOf(text, notes[path], code);
    const meaning = notes[path]?.meaning ?? '';
    const room =
      /^(?:button|chip|tile|badge|label under)/.test(meaning) && `at most ${Math.max(12, source.length + 6)} letters`;
    const hint = [path, meaning, room].filter(Boolean).join('; ');
    console.log([index + 1, source, `(${hint})`, translation ?? ''].join('\t').trimEnd());
  });
}

function addLines(code: string, lines: string[]) {
  const catalogue = catalogueOf(code);
  const translations = translationsOf(catalogue);
  const confirmed = new Set(Object.keys(catalogue.supplement));
  let refused = 0;

  for (const line of lines) {
    if (line.trim() === '') continue;
    const [number = '', ...rest] = line.split('\t');
    const entry = texts[Number(number) - 1];
    const given = rest.join('\t');
    const text = given.replace(/^=/, '');
    const refuse = (reasons: string[]) => {
      refused += 1;
      console.error(`${line}\n  ${entry?.path ?? 'no such number'}: ${reasons.join('; ')}`);
    };
    if (!entry || rest.length === 0) {
      refuse(['expected a number, a tab and the text']);
      continue;
    }
    const reasons = faultsOfText(code, entry.path, sourceOf(entry.text, notes[entry.path], code), text);
    const isEnglish = text === entry.text;
    if (isEnglish && text === given && !isShared(code, entry.path, text))
      reasons.push('reads as in English; confirm it with "="');
    if (reasons.length > 0) {
      refuse(reasons);
      continue;
    }
    translations.set(entry.path, text);
    if (isEnglish) confirmed.add(entry.path);
    else confirmed.delete(entry.path);
  }

  write(code, catalogueTree(code, translations));
  write(
    `${code}.extra`,
    Object.fromEntries(
      texts.flatMap(({ path }) => {
        const text = translations.get(path);
        const kept = text && (confirmed.has(path) || !inCatalogue(notes[path], code));
        return kept ? [[path, text]] : [];
      }),
    ),
  );
  const open = texts.filter(({ path }) => !translations.has(path)).length;
  console.log(`${code}: ${refused} lines refused, ${open} texts open`);
  return refused === 0;
}

function catalogueTree(code: string, translations: Map<string, string>): Tree {
  const tree: Tree = {};
  const englishTexts = new Map(texts.map(({ path, text }) => [path, text]));
  for (const [place, role] of placesOf(english, notes, code)) {
    const path = pathOf(place);
    const text =
      role === 'translated' ? translations.get(path) : sourceOf(englishTexts.get(path) ?? '', notes[path], code);
    if (text === undefined) continue;
    const names = place.split('/');
    const last = names.pop() ?? '';
    let group = tree;
    for (const name of names) {
      group[name] ??= {};
      group = group[name] as Tree;
    }
    group[last] = text;
  }
  return tree;
}

function check(codes: string[]) {
  const present = readdirSync(new URL('.', import.meta.url)).flatMap(
    (name) => name.match(/^([a-z]{2})\.json$/)?.[1] ?? [],
  );
  const faults = (codes.length > 0 ? codes : present).flatMap((code) =>
    faultsOf(catalogueOf(code), english, notes).map(({ path, reason }) => `${code} ${path}: ${reason}`),
  );
  console.log(faults.join('\n') || 'No faults.');
  return faults.length === 0;
}

const [command, ...args] = process.argv.slice(2);
const [code, ...sections] = args.filter((arg) => arg !== '--open');
let passed = false;
if (command === 'check') passed = check(args);
else if (!code || !/^[a-z]{2}$/.test(code) || code === 'en')
  console.error('Name a language other than English, as "de".');
else if (command === 'lines') {
  printLines(code, sections, args.includes('--open'));
  passed = true;
} else if (command === 'add') passed = addLines(code, readFileSync(0).toString().split(/\r?\n/));
else console.error('Use "lines", "add" or "check".');
process.exitCode = passed ? 0 : 1;
