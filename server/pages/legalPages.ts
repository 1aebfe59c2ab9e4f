/*
 * Serves the legal texts at fixed addresses, in Turkish or English. Each address leads to a key,
 * the request to a language, and both together to a title and a function that builds the text from
 * the settings. If the operator has a legal site, every address only redirects there.
 */
import type { FastifyInstance } from 'fastify';
import { languageOf } from '../i18n/texts.ts';
import type { Services } from '../services.ts';
import { html } from './html.ts';
import type { LegalKey } from './legalFacts.ts';
import { english } from './legalTextsEnglish.ts';
import { turkish } from './legalTextsTurkish.ts';
import { sendPage } from './page.ts';

/** The addresses that the app links to. */
export const LEGAL_PAGES: Record<string, LegalKey> = {
  '/drelma/gizlilik-kvkk.html': 'privacy',
  '/drelma/kullanim-kosullari.html': 'terms',
  '/on-bilgilendirme-formu.php': 'preliminary',
  '/drelma/mesafeli-satis-sozlesmesi.html': 'distance',
  '/drelma/teslimat-iptal-iade.html': 'refund',
  '/drelma/guvenli-odeme.html': 'payment',
};

const TURKISH = {
  code: 'tr',
  texts: turkish,
  incomplete: 'Bu sayfa eksik: işaretli yerleri hizmeti işleten, sunucunun ayarlarında doldurmalıdır.',
  other: html`<a href="?lang=en" lang="en" hreflang="en">Read this page in English</a>`,
};
const ENGLISH = {
  code: 'en',
  texts: english,
  incomplete: "This page is incomplete: the operator must fill in the marked places in the server's settings.",
  other: html`<a href="?lang=tr" lang="tr" hreflang="tr">Bu sayfayı Türkçe oku</a>`,
};

/** The legal pages, or the way to the operator's own. Whoever reads no Turkish gets them in English. */
export function addLegalPages(pages: FastifyInstance, { settings }: Services) {
  for (const [address, key] of Object.entries(LEGAL_PAGES)) {
    pages.get(address, (request, reply) => {
      // The address is appended as it stands, with its leading slash, and a lang in the query is
      // not carried over.
      if (settings.legalSiteUrl) return reply.redirect(settings.legalSiteUrl + address);
      const { code, texts, incomplete, other } = ['tr', null].includes(languageOf(request)) ? TURKISH : ENGLISH;
      const { title, content } = texts[key];
      const text = content(settings);
      // Searching for the tag works because html escapes settings: a company named <mark> would
      // arrive as &lt;mark&gt;, so only told can trigger the warning.
      const warning = text.text.includes('<mark>') ? html`<p class="notice problem">${incomplete}</p>` : '';
      return sendPage(reply, title, html`<p>${other}</p>${warning}${text}`, code);
    });
  }
}
