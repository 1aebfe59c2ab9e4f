import type { FastifyInstance } from 'fastify';
import { z } from 'zod';
import { limitTries } from '../http/limits.ts';
import { malformed } from '../http/refusals.ts';
import { address, maybe, text } from '../http/shapes.ts';
import { html } from '../pages/html.ts';
import { sendPage } from '../pages/page.ts';
import type { Services } from '../services.ts';
import { createAccount, findAccount } from './accounts.ts';
import { deletionMail } from './codeMails.ts';
import { codeRequests, inTurnOf, makeCode, takeCode } from './codes.ts';
import { deleteAccount } from './deleteAccount.ts';
import { isShutOut } from './signIn.ts';

const TITLE = 'Hesabımı sil';

const askForAddress = html`
<p>Hesabınızı sildiğinizde kayıtlarınızın tümü sunucudan silinir: öğünler, su, yürüyüşler, uyku, nabız, kilo, ruh hali, puanlar, acil durum kişileri, arkadaşlıklar, paylaşımlar ve yorumlar. <strong>Geri alınamaz.</strong></p>
<p>Yöneticisi olduğunuz şirket ve davetleri de silinir; çalışanlarınızın hesapları kalır. Telefonunuzdaki kayıtlar, uygulamanın verilerini telefondan silene kadar orada durur.</p>
<form method="post">
<label for="email">Hesabınızın e-posta adresi</label>
<input id="email" name="email" type="email" autocomplete="email" required>
<button>Silme kodu gönder</button>
</form>
<section lang="en">
<h2>Delete my account</h2>
<p>Enter the e-mail address of your account. We mail you a code; with it your account and all its records are deleted from the server for good. Records on your phone stay until you clear the app's data there.</p>
</section>`;

const askForCode = (email: string, problem = '') => html`
${problem ? html`<p class="notice problem" role="alert">${problem}</p>` : ''}
<p>${email} adresiyle bir hesap varsa bu adrese 6 haneli bir kod gönderdik. Kod 15 dakika geçerlidir.</p>
<p lang="en">If ${email} has an account, we have mailed it a code of 6 digits. Enter it to delete the account.</p>
<form method="post">
<input name="email" type="hidden" value="${email}">
<label for="code">Silme kodu</label>
<input id="code" name="code" inputmode="numeric" autocomplete="one-time-code" maxlength="6" required>
<button class="danger">Hesabımı kalıcı olarak sil</button>
</form>`;

const deleted = html`
<p class="notice" role="status">Hesabınız ve sunucudaki bütün kayıtlarınız silindi.</p>
<p lang="en">Your account and all its records on the server have been deleted.</p>`;

const form = z.object({ email: address, code: maybe(text) });

export function addDeletionPage(pages: FastifyInstance, services: Services) {
  const { db, secrets } = services;

  pages.get('/account-deletion', (_request, reply) => sendPage(reply, TITLE, askForAddress));

  pages.post('/account-deletion', async (request, reply) => {
    const sent = form.safeParse(request.body);
    if (!sent.success) throw malformed();
    const { email, code } = sent.data;
    if (code === undefined) {
      await limitTries({ db, request }, codeRequests, email);
      services.inBackground(() => mailCode(services, email));
      return sendPage(reply, TITLE, askForCode(email));
    }
    const isDone = await inTurnOf(db, email, async (turn) => {
      const account = await findAccount(turn, email);
      if (!(await takeCode(turn, secrets, { purpose: 'deletion', email, code })) || !account) return false;
      await deleteAccount(turn, account);
      const { status, suspendedUntil } = account;
      // The records go, but whoever was shut out cannot come back under the same address.
      if (isShutOut(account)) await createAccount(turn, { email, name: '-', status, suspendedUntil });
      return true;
    });
    if (!isDone) return sendPage(reply, TITLE, askForCode(email, 'Kod yanlış veya süresi dolmuş.'));
    await services.onDisk();
    return sendPage(reply, TITLE, deleted);
  });
}

async function mailCode(services: Services, email: string) {
  const account = await findAccount(services.db, email);
  if (account?.email !== email) return;
  await services.sendMail(deletionMail(email, await makeCode(services, 'deletion', email)));
}
