import { isDemoId } from '../../shared/demoUser.ts';

// Whose the rows are in the lists that all users of the phone share.

type Owned = { userId?: unknown };

const idText = (id: unknown) => String(id ?? '').trim();

export const isOwn = (userId: string) => {
  const id = userId.trim();
  return (row: Owned): boolean => row.userId === id || idText(row.userId) === id;
};

/** The demo user's rows, and those of nobody. They are on this phone alone. */
const isOfDemo = ({ userId }: Owned) => idText(userId) === '' || isDemoId(userId);

/** What stays of a shared list when this account signs in: its own rows, and the demo user's for the next demo. */
export const ownRows = (rows: Owned[], userId: string) => rows.filter((row) => isOwn(userId)(row) || isOfDemo(row));

/** The same for records that no backend gives back: other accounts' rows stay for their return. */
export const everybodysRows = <Row>(rows: Row[]): Row[] => rows;

interface OwnedChallenge {
  creatorUserId?: unknown;
  participants?: unknown;
}

const participantsOf = ({ participants }: OwnedChallenge): Owned[] => (Array.isArray(participants) ? participants : []);

/** Challenges have a creator and participants. */
export const takesPartIn =
  (userId: string) =>
  (challenge: OwnedChallenge): boolean =>
    [{ userId: challenge.creatorUserId }, ...participantsOf(challenge)].some(isOwn(userId));

export const ownChallenges = (challenges: OwnedChallenge[], userId: string) =>
  challenges.filter((challenge) => takesPartIn(userId)(challenge) || isDemoId(challenge.creatorUserId));

/** The value as that of its next owner; the same one if `from` does not own it. Of a list, each row. */
export function withOwner(value: unknown, from: string, to: string): unknown {
  if (Array.isArray(value)) return value.map((row) => withOwner(row, from, to));
  if (typeof value !== 'object' || value === null) return value;
  const record = value as Owned & OwnedChallenge;
  const isOwner = (id: unknown) => id !== undefined && (idText(id) === from || (id === '' && isDemoId(from)));
  if (isOwner(record.userId)) return { ...record, userId: to };
  if (!isOwner(record.creatorUserId)) return value;
  return { ...record, creatorUserId: to, participants: withOwner(participantsOf(record), from, to) };
}
