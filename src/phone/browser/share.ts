import type { Share } from '../contract.ts';
import { files } from './files.ts';

export const share: Share = {
  async share(content) {
    const file = content.file ? await readFile(content.file) : undefined;
    const shared: ShareData = { text: content.message, title: content.title, ...(file && { files: [file] }) };
    if (navigator.share && (!file || navigator.canShare?.(shared))) {
      try {
        await navigator.share(shared);
        return 'shared';
      } catch (error) {
        if ((error as Error).name === 'AbortError') return 'dismissed';
        if ((error as Error).name !== 'NotAllowedError') throw error; // too long after the tap: a sheet of our own brings a new one
      }
    }
    const { offerShare } = await import('./shareSheet.ts');
    return offerShare(content, file);
  },
};

async function readFile(uri: string): Promise<File> {
  const blob = await files.read(uri);
  return new File([blob], uri.slice(uri.lastIndexOf('/') + 1), { type: blob.type });
}
