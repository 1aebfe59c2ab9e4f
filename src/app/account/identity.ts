import type { UserInfo } from '../../core/session/session.ts';
import { textOf } from './notice.ts';

type Identity = Pick<UserInfo, 'role' | 'userType' | 'sirketId' | 'kurumsalUye'>;

/** What the backend says about the account's rights. The employer screens open by it. */
export const identityOf = (reply: Record<string, unknown>): Identity => ({
  role: textOf(reply.role) ?? null,
  userType: textOf(reply.userType) ?? null,
  sirketId: textOf(reply.sirketId) ?? null,
  kurumsalUye: reply.kurumsalUye === true || reply.kurumsalUye === 'true',
});
