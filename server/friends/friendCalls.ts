import { z } from 'zod';
import { type Ask, call } from '../http/calls.ts';
import { notYours, Refusal } from '../http/refusals.ts';
import { id, line, maybe, text } from '../http/shapes.ts';
import type { TextKey } from '../i18n/texts.ts';
import { sendPush } from '../push/sendPush.ts';
import { dropFriendCode, findByCode, friendCodeEnd, friendCodeOf } from './friendCodes.ts';
import { areFriends, befriend, linksOf, setStatus } from './friendships.ts';

const status = z.enum(['active', 'suspended', 'deleted']);

/** A refused code is an ordinary reply with a message, not an HTTP error. */
const refuse = (key: TextKey) => new Refusal(200, key);

const tellNewFriend = (ask: Ask, friend: string) =>
  ask.inBackground(() =>
    sendPush(ask, [friend], (t) => ({
      title: t('app.server.push.friendTitle'),
      body: t('app.server.push.friendBody', { name: ask.user.name }),
    })),
  );

export const friendCalls = [
  call('POST /endpoints/friend_profile.php?action=upsert', {
    session: 'user',
    body: z.object({ avatarEmoji: maybe(line), country: maybe(line) }),
    answer: async ({ db, user, body }) => {
      const inviteCodeEndsAt = friendCodeEnd();
      const inviteCode = await friendCodeOf(db, user.id);
      // The account's values win: another phone may have changed them since.
      const avatarEmoji = user.avatarEmoji || body.avatarEmoji || null;
      const country = user.country || body.country || null;
      const { createdAt } = await db
        .updateTable('accounts')
        .set({ avatarEmoji, country })
        .where('id', '=', user.id)
        .returning('createdAt')
        .executeTakeFirstOrThrow();
      const { id: userId, name: userName, email } = user;
      const shown = { avatarEmoji: avatarEmoji ?? undefined, country: country ?? undefined };
      return { success: true, data: { userId, userName, email, ...shown, inviteCode, inviteCodeEndsAt, createdAt } };
    },
  }),

  call('POST /endpoints/friend_link.php?action=redeem', {
    session: 'user',
    demo: (t) => ({ success: false, message: t('app.server.friendSignIn') }),
    body: z.object({ inviteCode: text }),
    answer: async (ask) => {
      const { db, user, body } = ask;
      const friend = await findByCode(ask, user.id, body.inviteCode.trim());
      if (!friend) throw refuse('app.server.friendCodeUnknown');
      if (friend === user.id) throw refuse('app.server.friendCodeOwn');
      const wereFriends = await areFriends(db, user.id, friend);
      const isNew = await befriend(db, user.id, friend);
      if (isNew) tellNewFriend(ask, friend);
      else {
        await setStatus(db, user.id, friend, 'active');
        // Ending a friendship voids the code, so whoever has the present one was given it after that.
        await setStatus(db, friend, user.id, 'active', 'deleted');
      }
      if (wereFriends || !(await areFriends(db, user.id, friend))) {
        throw refuse('app.server.friendAlready');
      }
      const [own] = await linksOf(db, user.id, friend);
      return { success: true, links: [own, ...(await linksOf(db, friend, user.id))], friend: own };
    },
  }),

  // Stores a friendship that was made on the phone, or that the server has lost.
  call('POST /endpoints/friend_link.php?action=create', {
    session: 'user',
    queued: true,
    body: z.object({ forward: z.object({ userId: id, friendUserId: id, sourceCode: text, status }) }),
    answer: async (ask) => {
      const { db, user, body } = ask;
      const { userId, friendUserId, sourceCode, status } = body.forward;
      if (userId !== user.id || friendUserId === user.id) throw notYours();
      if ((await findByCode(ask, user.id, sourceCode)) !== friendUserId) throw refuse('app.server.friendCodeUnknown');
      const isNew = await befriend(db, user.id, friendUserId, status);
      if (isNew && status === 'active') tellNewFriend(ask, friendUserId);
      if (isNew && status === 'deleted') await dropFriendCode(db, user.id);
      return { success: true };
    },
  }),

  call('POST /endpoints/friend_link.php?action=status', {
    session: 'user',
    queued: true,
    budgeted: false, // ending a friendship must always work
    body: z.object({ friendUserId: id, status }),
    answer: async ({ db, user, body }) => {
      const isKnown = await setStatus(db, user.id, body.friendUserId, body.status);
      if (!isKnown) throw refuse('app.server.friendUnknown');
      // Whoever was deleted knows the code, and could come back by it with a new account.
      if (body.status === 'deleted') await dropFriendCode(db, user.id);
      return { success: true, data: await linksOf(db, user.id) };
    },
  }),

  call('GET /endpoints/friend_link.php?action=list', {
    session: 'user',
    demo: { success: false, data: [] },
    answer: async ({ db, owner }) => ({ success: true, data: await linksOf(db, owner) }),
  }),
];
