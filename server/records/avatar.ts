/*
 * Overwrites avatar and emoji in the signed-in user's account row; `z.object` drops unknown
 * fields, so `set(body)` can touch no other column.
 */
import { z } from 'zod';
import { call } from '../http/calls.ts';
import { shortText } from '../http/shapes.ts';

export const avatarCalls = [
  call('POST /profile/avatar', {
    session: 'user',
    queued: true,
    body: z.object({ avatar: shortText, avatarEmoji: shortText }),
    answer: async ({ db, owner, body }) => {
      await db.updateTable('accounts').set(body).where('id', '=', owner).execute();
      return { success: true };
    },
  }),
];
