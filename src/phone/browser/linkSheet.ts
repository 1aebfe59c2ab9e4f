import { mdiEmailOutline, mdiMessageTextOutline, mdiOpenInNew, mdiPhone } from '@mdi/js';
import { openSheet, type Sheet } from './sheet.ts';
import { text } from './text.ts';

let sheet: Sheet | undefined;
const untouched = new Set<string>();

/** Offers a link that only a tap can open. All that wait stand in one sheet, until each was tapped once. */
export function offerLink(url: string, launch: (url: string) => void): void {
  if (untouched.has(url)) return;
  sheet ??= openSheet({
    title: text('app.phone.links.title', 'Tap to continue'),
    hint: text('app.phone.links.hint', 'Your phone opens these only when you tap them yourself.'),
    stays: true,
    onClosed() {
      sheet = undefined;
      untouched.clear();
    },
  });
  untouched.add(url);
  const { label, icon } = describe(url);
  sheet.add(label, icon, () => {
    launch(url);
    untouched.delete(url);
    if (untouched.size === 0) sheet?.close();
  });
}

function describe(url: string): { label: string; icon: string } {
  const { protocol, pathname, host } = new URL(url);
  const to = pathname && `\u2066${decodeURIComponent(pathname)}\u2069`; // Arabic would show a number's "+" behind it
  switch (protocol) {
    case 'tel:':
      return { label: text('app.phone.links.call', 'Call {{to}}', { to }), icon: mdiPhone };
    case 'sms:':
      return {
        label: to
          ? text('app.phone.links.messageTo', 'Send a message to {{to}}', { to })
          : text('app.phone.links.message', 'Send a message'),
        icon: mdiMessageTextOutline,
      };
    case 'mailto:':
      return { label: text('app.phone.links.mail', 'Write an email'), icon: mdiEmailOutline };
    default:
      return /(^|\.)(wa\.me|whatsapp\.com)$/.test(host)
        ? { label: text('app.phone.links.whatsapp', 'Send a WhatsApp message'), icon: mdiMessageTextOutline }
        : { label: text('app.phone.links.page', 'Open {{to}}', { to: host }), icon: mdiOpenInNew };
  }
}
