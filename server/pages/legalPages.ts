import type { FastifyInstance } from 'fastify';
import type { Services } from '../services.ts';
import { html } from './html.ts';
import { incomplete, LEGAL_PAGES } from './legalTexts.ts';
import { sendPage } from './page.ts';

/** The legal pages, or the way to the operator's own. */
export function addLegalPages(pages: FastifyInstance, { settings }: Services) {
  for (const [address, { title, content }] of Object.entries(LEGAL_PAGES)) {
    pages.get(address, (_request, reply) => {
      if (settings.legalSiteUrl) return reply.redirect(settings.legalSiteUrl + address);
      const text = content(settings);
      const isComplete = !text.text.includes('<mark>');
      return sendPage(reply, title, isComplete ? text : html`${incomplete}${text}`);
    });
  }
}
