import { DEMO_LOCAL_STORAGE_USER_ID, isDemoId } from '../../shared/demoUser.ts';

// Whose the rows are in the lists that all users of the phone share.

type Owned = { userId?: unknown };

const ownerOf = (row: Owned) => String(row.userId ?? '').trim();

export const isOwn = (userId: string) => {
  const id = userId.trim();
  return (row: Owned): boolean => row.userId === id || ownerOf(row) === id;
};

/**
 * A demo user who then signs in keeps what was recorded: rows of the demo user, or of nobody, become the
 * account's own, as long as it has none in the list. Another account's rows never do: they may be another person's.
 */
export function migrateRowsToCurrentUser<Row extends Owned>(
  rows: Row[],
  userId: string,
): { rows: Row[]; migrated: number } {
  const adoptable = new Set(['', DEMO_LOCAL_STORAGE_USER_ID]);
  const migrated = rows.some(isOwn(userId)) ? 0 : rows.filter((row) => adoptable.has(ownerOf(row))).length;
  if (migrated === 0) return { rows, migrated };
  return {
    rows: rows.map((row) => (adoptable.has(ownerOf(row)) ? { ...row, userId, syncStatus: 'pending' } : row)),
    migrated,
  };
}

/** For an account that adopts nothing. */
export const withoutMigration = <Row>(rows: Row[]) => ({ rows, migrated: 0 });

/** A demo user's value as the account's: `userId` changes in the value itself or, of a list, in its rows. */
export function withOwner(value: unknown, userId: string): unknown {
  if (Array.isArray(value)) return value.map((row) => withOwner(row, userId));
  return isDemoId((value as Owned | null)?.userId) ? { ...(value as Owned), userId } : value;
}

/** What stays of a shared list when this account signs in. */
export const ownOrAdoptedRows = (rows: Owned[], userId: string) =>
  migrateRowsToCurrentUser(rows, userId).rows.filter(isOwn(userId));

/** The same for records that no backend gives back: other accounts' rows stay for their return. */
export const everybodysRows = <Row extends Owned>(rows: Row[], userId: string): Row[] =>
  migrateRowsToCurrentUser(rows, userId).rows;

export const ownRows = (rows: Owned[], userId: string) => rows.filter(isOwn(userId));

interface OwnedChallenge {
  creatorUserId?: unknown;
  participants?: unknown;
}

const participantsOf = ({ participants }: OwnedChallenge): Owned[] => (Array.isArray(participants) ? participants : []);

export const takesPartIn =
  (userId: string) =>
  (challenge: OwnedChallenge): boolean =>
    [{ userId: challenge.creatorUserId }, ...participantsOf(challenge)].some(isOwn(userId));

/** The same for challenges, which have a creator and participants. */
export function migrateChallengesToCurrentUser<Challenge extends OwnedChallenge>(
  challenges: Challenge[],
  userId: string,
): { rows: Challenge[]; migrated: number } {
  const isDemo = (challenge: Challenge) => isDemoId(challenge.creatorUserId);
  const migrated = challenges.some(takesPartIn(userId)) ? 0 : challenges.filter(isDemo).length;
  if (migrated === 0) return { rows: challenges, migrated };
  const adopt = (challenge: Challenge) => ({
    ...challenge,
    creatorUserId: userId,
    participants: participantsOf(challenge).map((one) => (isDemoId(one.userId) ? { ...one, userId } : one)),
    syncStatus: 'pending',
  });
  return { rows: challenges.map((challenge) => (isDemo(challenge) ? adopt(challenge) : challenge)), migrated };
}
