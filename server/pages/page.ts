import type { FastifyReply } from 'fastify';
import { DEFAULT_LANGUAGE, type Language } from '../i18n/texts.ts';
import { type Html, html } from './html.ts';

/** Sends a page of the server's own: these open in the browser, beside the app. */
export const sendPage = (reply: FastifyReply, title: string, content: Html, language: Language = null) =>
  reply.type('text/html; charset=utf-8').send(
    html`<!doctype html>
<html lang="${language ?? DEFAULT_LANGUAGE}">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<title>${title} – Velmora</title>
<link rel="icon" href="/icon.svg" type="image/svg+xml">
<link rel="stylesheet" href="/pages.css">
<div class="brand"><img src="/icon.svg" alt="">Velmora</div>
<main>
<h1>${title}</h1>
${content}
</main>
</html>
`.text,
  );
