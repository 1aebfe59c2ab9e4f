import type { Language } from '../i18n/texts.ts';
import { composeMail } from '../mail/mail.ts';

/** `appUrl` is where the app opens, when the operator has named it: that of a request could be anybody's. */
interface About {
  to: string;
  company: string;
  appUrl?: string;
}

const inApp = (appUrl?: string) => (appUrl ? `Velmora (${appUrl})` : 'Velmora');

/** Anybody can have it sent to anybody, so nothing that was typed stands in it. */
export function companyMail(language: Language, { to, appUrl }: Omit<About, 'company'>) {
  const texts = 'app.server.mail.company';
  return composeMail(language, to, [`${texts}.subject`, `${texts}.registered`, `${texts}.how`, `${texts}.ignore`], {
    app: inApp(appUrl),
  });
}

/** Mail programs turn addresses into links, and anybody can register a company under any name and invite strangers. */
const withoutLinks = (name: string) => name.replace(/:\/\/|\.(?=\p{L}{2})/gu, ' ');

export function invitationMail(language: Language, { to, company, appUrl, code }: About & { code: string }) {
  const texts = 'app.server.mail.invitation';
  const paragraphs = [
    ...(appUrl ? [`${texts}.link` as const] : []),
    `${texts}.how` as const,
    `${texts}.privacy` as const,
  ];
  return composeMail(language, to, [`${texts}.subject`, `${texts}.code`, ...paragraphs], {
    app: inApp(appUrl),
    company: withoutLinks(company),
    code,
    link: `${appUrl}/?davet#kod=${code}`, // behind "#", where no log sees it
  });
}
