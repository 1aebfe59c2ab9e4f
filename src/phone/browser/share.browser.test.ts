import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { files } from './files.ts';
import { share } from './share.ts';

test('without a share sheet of the phone, ours tells whether something was shared', async () => {
  const write = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue();
  const left = share.share({ message: 'Join me', dialogTitle: 'Invite' });
  await expect.element(page.getByRole('dialog', { name: 'Invite' })).toBeVisible();
  await userEvent.keyboard('{Escape}');
  expect(await left).toBe('dismissed');

  const picture = await files.keep(new Blob(['png'], { type: 'image/png' }), 'my score 100%.png', { temporary: true });
  expect(picture).toMatch(/^file:\/\/\/.*\/my-score-100-\.png$/);
  const taken = share.share({ message: 'Join me', file: picture });
  await expect.element(page.getByRole('button', { name: 'Save the picture' })).toBeVisible();
  await page.getByRole('button', { name: 'Copy the text' }).click();
  expect(await taken).toBe('shared');
  expect(write).toHaveBeenCalledWith('Join me');
  await files.remove(picture);
  await expect(share.share({ message: '', file: picture })).rejects.toThrow();
});
