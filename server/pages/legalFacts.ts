import type { Settings } from '../settings.ts';
import { type Html, html } from './html.ts';

/** What only the operator can say. Until then the page names the setting that is missing. */
export const told = (value: string | undefined, setting: string) => value ?? html`<mark>${setting}</mark>`;

export const contact = ({ company, supportEmail }: Pick<Settings, 'company' | 'supportEmail'>) =>
  told(company.email ?? supportEmail, 'COMPANY_EMAIL');

/** List items of the texts that hold on this server. */
export const itemsOf = (texts: (string | undefined)[]) =>
  texts.filter(Boolean).map((text = '') => html`<li>${text}</li>`);

export type LegalKey = 'privacy' | 'terms' | 'preliminary' | 'distance' | 'refund' | 'payment';

/** The legal texts in one language. */
export type LegalTexts = Record<LegalKey, { title: string; content: (settings: Settings) => Html }>;
