import type { WalkHistoryEntry } from '../core/records/activity/walkHistory.ts';
import type { FriendChallenge } from '../core/records/social/friendChallenges.ts';

/** The newest walk, as the home screen shows it. */
export interface LatestWalk {
  tarih: string;
  /** km */
  mesafe: number;
}

/** The latest in time, whatever the order of the list. A walk whose time cannot be read comes last. */
export function latestWalkOf(walks: WalkHistoryEntry[]): LatestWalk | null {
  const time = (walk: WalkHistoryEntry) => Date.parse(walk.tarih) || 0;
  const dated = walks.filter((walk) => walk.tarih);
  if (dated.length === 0) return null;
  const { tarih, mesafe } = dated.reduce((a, b) => (time(b) > time(a) ? b : a));
  return { tarih, mesafe: Number(mesafe) || 0 };
}

/** Whether somebody else's challenge that has not ended waits for the user's answer. */
export const hasNewChallenge = (challenges: FriendChallenge[], userId: string, now = Date.now()): boolean =>
  challenges.some(({ creatorUserId, endAt, participants }) => {
    const own = participants.find((one) => one.userId === userId);
    const hasEnded = Date.parse(endAt) < now; // a time that cannot be read has not passed
    return !hasEnded && creatorUserId !== userId && (!own || own.status === 'pending');
  });

const PLACEHOLDER_NAMES = ['Kullanici', '{{name}}', '{name}'];

/** The name to greet with: the first known one, else the address before its "@"; empty when there is none. */
export function greetingName(recordName: string, userName: string, ...emails: string[]): string {
  const names = [recordName, userName, ...emails.map((email) => email.split('@')[0] ?? '')];
  const name = names.map((one) => one.trim()).find(Boolean) ?? '';
  return PLACEHOLDER_NAMES.includes(name) ? '' : name;
}
