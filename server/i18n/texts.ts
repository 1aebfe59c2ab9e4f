import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FastifyRequest } from 'fastify';
import { fillPlaceholders } from '../../src/shared/placeholders.ts';

// The server's messages, mails, pushes and pages come from the app's catalogues.

type Paths<Tree> = {
  [Name in keyof Tree & string]: Tree[Name] extends string ? Name : `${Name}.${Paths<Tree[Name]>}`;
}[keyof Tree & string];

/** A key of `src/locales/en.json`. A text in its place does not compile: add it there, under `app.server`. */
export type TextKey = Paths<typeof import('../../src/locales/en.json')>;
export type TextValues = Record<string, string | number>;
export type Translate = (key: TextKey, values?: TextValues) => string;

/** A code that has a catalogue, or null when the request named no language. */
export type Language = string | null;
export const DEFAULT_LANGUAGE = 'tr';

const FOLDER = join(import.meta.dirname, '../../src/locales');
const files = new Set(readdirSync(FOLDER));
const loaded = new Map<string, Map<string, string>>();

const flatten = (tree: object, prefix = ''): [string, string][] =>
  Object.entries(tree).flatMap(([name, member]) =>
    typeof member === 'string' ? [[prefix + name, member]] : flatten(member, `${prefix}${name}.`),
  );

function textsOf(code: string): Map<string, string> {
  const texts =
    loaded.get(code) ??
    new Map(
      [`${code}.json`, `${code}.extra.json`]
        .filter((file) => files.has(file))
        .flatMap((file) => flatten(JSON.parse(readFileSync(join(FOLDER, file), 'utf8')))),
    );
  loaded.set(code, texts);
  return texts;
}

/** Returns `t` for a language. A text that its catalogue lacks comes in English. */
export const translator =
  (language: Language): Translate =>
  (key, values = {}) =>
    fillPlaceholders(textsOf(language ?? DEFAULT_LANGUAGE).get(key) ?? textsOf('en').get(key) ?? key, values);

/** Several sentences as one message. */
export const joinTexts = (t: Translate, keys: readonly (TextKey | undefined)[]) =>
  keys.flatMap((key) => (key ? t(key) : [])).join(' ');

/** Mails and pages for somebody whose language is unknown are written in both Turkish and English. */
export const readableIn = (language: Language) => (language ? [language] : [DEFAULT_LANGUAGE, 'en']);

/**
 * The first language of `Accept-Language` that has a catalogue, else English. A page that the app opens in the browser
 * gets the interface language as `?lang=`, because the header is then the browser's own.
 */
export function languageOf({ headers, query }: Pick<FastifyRequest, 'headers' | 'query'>): Language {
  const { lang } = (query ?? {}) as { lang?: unknown };
  const named = (typeof lang === 'string' ? lang : (headers['accept-language'] ?? ''))
    .toLowerCase()
    .split(',')
    .map((range) => ({
      code: /^\s*([a-z]{2,3})\b/.exec(range)?.[1]?.replace(/^n[bn]$/, 'no'),
      weight: Number(/;\s*q=([\d.]+)/.exec(range)?.[1] ?? 1),
    }))
    .filter(({ code, weight }) => code && weight > 0)
    .sort((a, b) => b.weight - a.weight);
  if (named.length === 0) return null;
  return named.find(({ code }) => code?.length === 2 && files.has(`${code}.json`))?.code ?? 'en';
}
