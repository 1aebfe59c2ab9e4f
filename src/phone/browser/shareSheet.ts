import { mdiContentCopy, mdiDownload, mdiEmailOutline, mdiMessageTextOutline } from '@mdi/js';
import type { Share } from '../contract.ts';
import { links } from './links.ts';
import { openSheet } from './sheet.ts';
import { text } from './text.ts';
import { toasts } from './toasts.ts';

type Content = Parameters<Share['share']>[0];

/** The ways to share that every browser has. Whichever the user takes counts as shared. */
export async function offerShare(content: Content, file?: File): Promise<'shared' | 'dismissed'> {
  const { message, title = '' } = content;
  const canMessage = await links.canOpen('sms:');
  return new Promise((resolve) => {
    const sheet = openSheet({
      title: content.dialogTitle || title || text('app.phone.share.title', 'Share'),
      hint: message,
      onClosed: () => resolve('dismissed'),
    });
    const way = (label: string, icon: string, take: () => unknown) =>
      sheet.add(label, icon, async () => {
        await take();
        resolve('shared');
        sheet.close();
      });
    if (file) way(text('app.phone.share.picture', 'Save the picture'), mdiDownload, () => save(file));
    if (navigator.clipboard) {
      way(text('app.phone.share.copy', 'Copy the text'), mdiContentCopy, () => copy(message)); // not over plain http
    }
    if (canMessage) {
      way(text('app.phone.share.message', 'Send as a message'), mdiMessageTextOutline, () =>
        links.open(`sms:?body=${encodeURIComponent(message)}`),
      );
    }
    way(text('app.phone.share.mail', 'Send by email'), mdiEmailOutline, () =>
      links.open(`mailto:?subject=${encodeURIComponent(title)}&body=${encodeURIComponent(message)}`),
    );
  });
}

async function copy(message: string): Promise<void> {
  await navigator.clipboard.writeText(message);
  toasts.show(text('app.phone.share.copied', 'Copied'), 'short');
}

function save(file: File): void {
  const address = URL.createObjectURL(file);
  Object.assign(document.createElement('a'), { href: address, download: file.name }).click();
  setTimeout(() => URL.revokeObjectURL(address), 60_000);
}
