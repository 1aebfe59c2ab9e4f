import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify';
import { z } from 'zod';
import { forgiveTry, limitTries } from '../http/limits.ts';
import { malformed } from '../http/refusals.ts';
import { address, maybe, text } from '../http/shapes.ts';
import { languageOf, readableIn, type TextKey, type Translate, translator } from '../i18n/texts.ts';
import { type Html, html } from '../pages/html.ts';
import { sendPage } from '../pages/page.ts';
import type { Services } from '../services.ts';
import { findAccount } from './accounts.ts';
import { deletionMail } from './codeMails.ts';
import { codeRequests, makeCode, takeCode, withEmailLock, wrongCodes } from './codes.ts';
import { deleteAccount } from './deleteAccount.ts';

type Content = (t: Translate, paragraphs: (write: (t: Translate) => Html) => Html[]) => Html;

/** Sends one step of the deletion in the request's language. */
function sendStep(reply: FastifyReply, content: Content) {
  const language = languageOf(reply.request);
  const t = translator(language);
  const paragraphs = (write: (t: Translate) => Html) =>
    readableIn(language).map((code) => html`<div lang="${code}">${write(translator(code))}</div>`);
  return sendPage(reply, t('app.server.deletion.title'), content(t, paragraphs), language);
}

const consequences = (t: Translate) => html`
<p>${t('app.server.deletion.what')} <strong>${t('app.server.deletion.final')}</strong></p>
<p>${t('app.server.deletion.reminders')}</p>
<p>${t('app.server.deletion.rest')}</p>`;

const askForAddress: Content = (t, paragraphs) => html`
${paragraphs(consequences)}
<form method="post">
<label for="email">${t('app.server.deletion.email')}</label>
<input id="email" name="email" type="email" autocomplete="email" required>
<button>${t('app.server.deletion.send')}</button>
</form>`;

const askForCode =
  (email: string, problem?: TextKey): Content =>
  (t, paragraphs) =>
    html`
${problem ? html`<p class="notice problem" role="alert">${t(problem)}</p>` : ''}
${paragraphs((t) => html`<p>${t('app.server.deletion.sent', { email })}</p>`)}
<form method="post">
<input name="email" type="hidden" value="${email}">
<label for="code">${t('app.server.deletion.code')}</label>
<input id="code" name="code" inputmode="numeric" autocomplete="one-time-code" maxlength="200" required>
<button class="danger">${t('app.server.deletion.confirm')}</button>
</form>`;

const deleted: Content = (_t, paragraphs) =>
  html`<div class="notice" role="status">${paragraphs((t) => html`${t('app.server.deletion.done')}`)}</div>`;

const form = z.object({ email: address, code: maybe(text) });

export function addDeletionPage(pages: FastifyInstance, services: Services) {
  const { db, secrets } = services;

  pages.get('/account-deletion', (_request, reply) => sendStep(reply, askForAddress));

  pages.post('/account-deletion', async (request, reply) => {
    const sent = form.safeParse(request.body);
    if (!sent.success) throw malformed();
    const { email, code } = sent.data;
    if (code === undefined) {
      await limitTries({ db, request }, codeRequests, email);
      services.inBackground(() => mailCode(services, request, email));
      return sendStep(reply, askForCode(email));
    }
    await limitTries({ db, request }, wrongCodes, email);
    const isDone = await withEmailLock(db, email, async (tx) => {
      const account = await findAccount(tx, email);
      if (!(await takeCode(tx, { secrets, request }, { purpose: 'deletion', email, code })) || !account) return false;
      await deleteAccount(tx, account);
      return true;
    });
    if (!isDone) return sendStep(reply, askForCode(email, 'app.server.wrongCode'));
    await forgiveTry({ db, request }, wrongCodes, email);
    await services.onDisk();
    return sendStep(reply, deleted);
  });
}

async function mailCode(services: Services, request: FastifyRequest, email: string) {
  const account = await findAccount(services.db, email);
  if (account?.email !== email) return;
  const code = await makeCode({ ...services, request }, 'deletion', email);
  await services.sendMail(deletionMail(languageOf(request), email, code));
}
