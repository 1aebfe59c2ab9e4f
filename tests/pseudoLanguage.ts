import type { Page } from 'playwright/test';
import { sharedWords } from '../src/locales/rules.ts';

/**
 * Switches the running app to a pseudo-language: every text of the catalogues in Cyrillic letters, with Russian dates
 * and country names. Whatever then shows in Latin letters has bypassed the translation. Returns the key's new text.
 */
export const speakPseudoLanguage = (page: Page, key: string) =>
  page.evaluate(async (key) => {
    // The app exposes no instance, but one of its first chunks exports it.
    let i18n: typeof import('i18next').default | undefined;
    for (const tag of document.querySelectorAll('script[type=module][src], link[rel=modulepreload]')) {
      const chunk = await import(tag.getAttribute('src') ?? tag.getAttribute('href') ?? '');
      i18n = Object.values<typeof i18n>(chunk).find((value) => value?.addResourceBundle);
      if (i18n) break;
    }
    if (!i18n) throw new Error('No chunk exports the i18next instance.');

    const disguise = (text: string) =>
      text.replace(/\{+\s*\w+\s*\}+|\(\(\w+\)\)|(\p{Script=Latin})/gu, (match, letter?: string) =>
        letter ? String.fromCharCode(0x430 + (letter.charCodeAt(0) % 32)) : match,
      );
    const store = i18n.services.resourceStore as unknown as { getResource(...place: unknown[]): unknown };
    const read = store.getResource.bind(store);
    store.getResource = (_language, ...place) => {
      const found = read('en', ...place);
      return typeof found === 'string' ? disguise(found) : found;
    };
    await i18n.changeLanguage('ru');
    return i18n.t(key);
  }, key);

/** All that can be read or heard on the page, apart from what is marked `translate="no"`. */
export const readableTexts = (page: Page) =>
  page.evaluate(() => {
    const attributes = ['aria-label', 'aria-description', 'aria-valuetext', 'placeholder', 'title', 'alt'];
    return [...document.body.querySelectorAll('*')].flatMap((element) => {
      const box = element.closest('select') ?? element; // options have no box of their own
      if (element.closest('[inert], [translate=no]') || !box.checkVisibility()) return [];
      const own = [...element.childNodes].filter((node) => node.nodeType === Node.TEXT_NODE);
      return [
        element.matches('textarea') ? '' : own.map((node) => node.textContent).join(''),
        ...attributes.map((name) => (element.hasAttribute(name) ? `${element.getAttribute(name)}` : '')),
      ].filter((text) => text.trim() !== '');
    });
  });

/** Addresses, and the name that the demo user has stored. */
const USER_DATA = /\S+@\S+|https?:\S+|Demo User/g;

export const isUntranslated = (text: string) =>
  /\p{Script=Latin}{2}/u.test(text.replace(USER_DATA, '').replace(sharedWords, ''));
