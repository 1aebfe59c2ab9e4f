import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { FastifyError, FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { addDeletionPage } from '../accounts/deletionPage.ts';
import { addGooglePages } from '../accounts/googlePages.ts';
import { type Refusal, refusalOf } from '../http/refusals.ts';
import { languageOf, translator } from '../i18n/texts.ts';
import type { Services } from '../services.ts';
import { html } from './html.ts';
import { addLegalPages } from './legalPages.ts';
import { sendPage } from './page.ts';

const stylesheet = readFileSync(join(import.meta.dirname, 'pages.css'), 'utf8');

/** Every address of the server that is no call but a page. */
export async function addPages(app: FastifyInstance, services: Services) {
  await app.register(async (pages) => {
    pages.setErrorHandler(showFailure);
    const asForm = { parseAs: 'string' } as const;
    pages.addContentTypeParser('application/x-www-form-urlencoded', asForm, async (_: FastifyRequest, body: string) =>
      Object.fromEntries(new URLSearchParams(body)),
    );
    pages.get('/pages.css', (_request, reply) => reply.type('text/css').send(stylesheet));
    addLegalPages(pages, services);
    addDeletionPage(pages, services);
    addGooglePages(pages, services);
  });
}

function showFailure(error: FastifyError | Refusal, request: FastifyRequest, reply: FastifyReply) {
  const refusal = refusalOf(error);
  const { status } = refusal;
  if (status >= 500) request.log.error({ err: error, page: request.routeOptions.url }, 'A page failed');
  const language = languageOf(request);
  const content = html`<p class="notice problem" role="alert">${refusal.messageIn(language)}</p>`;
  return sendPage(reply.status(status), translator(language)('app.server.failedPage'), content, language);
}
