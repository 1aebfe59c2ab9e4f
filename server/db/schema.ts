import type { ColumnType } from 'kysely';
import type { Owner } from '../http/calls.ts';

/** A table whose rows are their owner's: writing one takes an `Owner`, reading gives plain ids. */
type OwnedBy<Column extends keyof Row, Row> = Omit<Row, Column> & Record<Column, ColumnType<string, Owner, Owner>>;

/**
 * The tables as code sees them; `migrations/` makes them. Both stores get the same: ids, days, times and JSON are texts,
 * yes and no is a time or a word, and columns are named like the fields of the replies.
 */
export interface Schema {
  /** One row a start. See `ownDatabase.ts`. */
  databaseId: { id: string };
  counters: { name: string; last: number };
  accounts: AccountRow;
  sessions: { tokenHash: string; accountId: string; createdAt: string; usedAt: string };
  /** The sessions of deleted accounts. */
  deletedSessions: { tokenHash: string };
  records: OwnedBy<'owner', RecordRow>;
  readings: OwnedBy<'owner', ReadingRow>;
  friendLinks: FriendLinkRow;
  challenges: OwnedBy<'creator', ChallengeRow>;
  challengers: OwnedBy<'creator', ChallengerRow>;
  feedLikes: OwnedBy<'member', FeedReactionRow>;
  feedComments: OwnedBy<'member', FeedReactionRow & { id: string; comment: string }>;
  foods: OwnedBy<'contributor', FoodRow>;
  learntFoods: LearntFoodRow;
  donations: DonationRow;
  /** The quiz questions and foods that administrators have added or changed, as JSON. See `quiz/bank.ts`. */
  quizBank: { kind: 'soru' | 'gida'; id: string; data: string };
  /** The wellness points that a user has earned on a day. */
  points: OwnedBy<'owner', { owner: string; day: string; points: number }>;
  /** Counted tries, see `limits.ts`. */
  tries: { who: string; count: number; endsAt: string };
  codes: CodeRow;
  companies: CompanyRow;
  invitations: InvitationRow;
  pushTokens: OwnedBy<'owner', PushTokenRow>;
  /** When a phone has an alarm, and when to push for it next, in epoch ms. */
  alarmTimes: { endpoint: string; at: number; sendAt: number };
  /** What outside services have answered, as JSON, until it is asked for again. */
  outsideReplies: { question: string; reply: string; endsAt: string };
  /** What there is one of in the whole service, as JSON: the administrators' mail settings, the world health table. */
  serviceSettings: { name: 'email' | 'worldTable'; data: string };
}

/** The tables that take an `Owner`. */
export type OwnedTable = {
  [Table in keyof Schema]: ColumnType<string, Owner, Owner> extends Schema[Table][keyof Schema[Table]] ? Table : never;
}[keyof Schema];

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
  /** From then on the code opens nothing. See `friends/friendCodes.ts`. */
  friendCodeEndsAt: string | null;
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

/** A code that was mailed, with what waits for it as JSON. See `accounts/codes.ts`. */
export interface CodeRow {
  id: string;
  purpose: 'register' | 'password' | 'deletion';
  email: string;
  codeHash: string;
  /** The network that asked for it, hashed. */
  requestedBy: string;
  /** How many wrong tries each network has made, as JSON. */
  wrongTries: string;
  createdAt: string;
  endsAt: string;
  data: string;
}

/** What one source measured or counted, as the figure of a day; heart rates one by one. See `figures/readings.ts`. */
export interface ReadingRow {
  owner: string;
  metric: string;
  /** Empty when the phone did not say. */
  source: string;
  /** That of which the source has one reading: the day, or the time of a heart rate. */
  slot: string;
  /** The day of the owner on which it counts, also when its phone has moved to another zone since. */
  day: string;
  id: string;
  value: number;
  unit: string;
  /** As it was sent. */
  recordedAt: string;
  /** The same, but never later than the arrival: the newest counts. */
  changedAt: string;
  /** Of water: what each of the owner's phones has counted, as JSON. */
  glasses: string | null;
}

/** An employer. Its manager and employees are accounts; without a manager it waits for the one with `yetkili_email`. */
export interface CompanyRow {
  id: string;
  /** The name in lower case, which is unique for an address. */
  nameKey: string;
  sirket_adi: string;
  vergi_no: string;
  yetkili_ad_soyad: string;
  yetkili_email: string;
  yetkili_telefon: string;
  adres: string;
  calisan_sayisi: number;
  created_at: string;
}

export interface InvitationRow {
  id: string;
  companyId: string;
  kod: string;
  adSoyad: string;
  email: string;
  departman: string | null;
  created_at: string;
  endsAt: string;
  redeemed_at: string | null;
}

/** One side of a friendship, which always has two. See `friends/friendships.ts`. */
export interface FriendLinkRow {
  owner: string;
  friend: string;
  /** What the owner has made of it. */
  status: 'active' | 'suspended' | 'deleted';
  createdAt: string;
}

/** See `friends/challenges.ts`. */
export interface ChallengeRow {
  creator: string;
  /** Made by the creator's phone, and unique only there. */
  id: string;
  title: string;
  activityType: string;
  startAt: string;
  endAt: string;
  createdAt: string;
}

/** Who is asked to a challenge, its creator among them, and what they answered. */
export interface ChallengerRow {
  creator: string;
  challenge: string;
  member: string;
  /** The creator's is 0. */
  place: number;
  status: 'pending' | 'joined' | 'declined' | 'completed';
  invitedAt: string;
  respondedAt: string | null;
  completedAt: string | null;
}

/** A phone that gets the pushes of its user, for as long as the session lasts. See `push/`. */
export interface PushTokenRow {
  /** Where the push service takes its messages. */
  endpoint: string;
  id: string;
  owner: string;
  session: string;
  /** What messages to it are encrypted with, as JSON. */
  keys: string;
  platform: string;
  appBuild: string;
  deviceName: string;
  /** The interface language that the phone last registered with. */
  language: string | null;
  /** 1 when medicines are among the phone's alarms. Which ones and when, the server never learns. */
  hasMedicines: number | null;
  lastSeenAt: string;
  /** Since when the push service no longer knows it. */
  goneAt: string | null;
  /** Which message to everybody the phone got last. See `push/broadcast.ts`. */
  lastBroadcast: string | null;
}

/** What a member makes of an entry of the feed, which is a record of its owner. See `feed/`. */
export interface FeedReactionRow extends Pick<RecordRow, 'owner' | 'family' | 'key'> {
  member: string;
  createdAt: string;
}

/** What the model has estimated of one dish, over all users' photos. See `foods/learntFoods.ts`. */
export interface LearntFoodRow {
  id: string;
  foodSlug: string;
  name: string;
  sampleCount: number;
  averageCalories: number;
  averagePortionGrams: number;
  averageConfidence: number;
  latestNotes: string;
  /** A list of texts, as JSON. */
  latestIngredients: string;
  latestModel: string;
  createdAt: string;
  updatedAt: string;
  lastUsedAt: string;
}

/** See `donations/donationCalls.ts`. */
export interface DonationRow {
  id: string;
  /** Null once the account is deleted: the money is still owed to the charity. */
  donor: string | null;
  /** The payment provider's id of the checkout. */
  checkoutId: string;
  /** Hundredths of a lira. */
  amountKurus: number;
  charityName: string;
  status: 'pending' | 'paid' | 'cancelled';
  createdAt: string;
  paidAt: string | null;
}

/** What a member knows of the food with a barcode. It stays when the account goes. See `foods/catalogue.ts`. */
export interface FoodRow {
  barcode: string;
  /** The id of the account. */
  contributor: string;
  source: 'admin' | 'member';
  changedAt: string;
  /** The food's own fields as JSON. */
  data: string;
}
