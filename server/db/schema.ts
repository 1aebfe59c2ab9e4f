/**
 * The tables as code sees them; `migrations/` makes them. Both stores get the same: ids, days, times and JSON are texts,
 * yes and no is a time or a word, and columns are named like the fields of the replies.
 */
export interface Schema {
  counters: { name: string; last: number };
  accounts: AccountRow;
  sessions: { tokenHash: string; accountId: string; createdAt: string; usedAt: string };
  records: RecordRow;
}

export interface AccountRow {
  id: string;
  /** Trimmed, lower case. */
  email: string;
  emailProvenAt: string | null;
  username: string;
  /** The user name in lower case, by which it is unique and found. */
  usernameKey: string;
  name: string;
  passwordHash: string | null;
  country: string | null;
  avatar: string | null;
  avatarEmoji: string | null;
  friendCode: string | null;
  role: 'user' | 'admin';
  companyId: string | null;
  companyRole: 'manager' | 'employee' | null;
  department: string | null;
  status: 'active' | 'banned' | 'suspended';
  suspendedUntil: string | null;
  createdAt: string;
  /** To the day: it is not written at each request. */
  usedAt: string;
}

/** A row that a phone keeps here for its owner, as JSON. See `records/ownedRecords.ts`. */
export interface RecordRow {
  owner: string;
  family: string;
  key: string;
  /** The row's own time: lists go by it. */
  at: string;
  /** The time that decides which of two saves is the newer one; never later than the arrival. */
  changedAt: string;
  data: string;
}
