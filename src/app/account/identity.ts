import type { UserInfo } from '../../core/session/session.ts';
import { textOf } from './notice.ts';

type Identity = Pick<UserInfo, 'role' | 'userType' | 'sirketId' | 'kurumsalUye'>;

/** The account's role and company, as the backend sends them. The employer screens open by them. */
export const identityOf = (reply: Record<string, unknown>): Identity => ({
  role: textOf(reply.role) ?? null,
  userType: textOf(reply.userType) ?? null,
  sirketId: textOf(reply.sirketId) ?? null,
  kurumsalUye: reply.kurumsalUye === true || reply.kurumsalUye === 'true',
});
