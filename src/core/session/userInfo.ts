import { DEMO_EMAIL, DEMO_LOCAL_STORAGE_USER_ID, isDemoEmail, isDemoId } from '../../shared/demoUser.ts';

/** The current user, as kept under `user-info`. */
export interface UserInfo {
  id: string;
  name: string;
  email: string;
  /** Body weight in kg. */
  kilo: number | null;
  /** Height in cm. */
  boy: number | null;
  demo: boolean;
  sirketId: string | null;
  companyId: string | null;
  corporateId: string | null;
  kurumsalId: string | null;
  kurumsalUye: boolean;
  corporateMember: boolean;
  role: string | null;
  userType: string | null;
}

export interface CorporateAccessState {
  isDemoUser: boolean;
  isCorporateMember: boolean;
  isAllowed: boolean;
  corporateId: string | null;
}

export const DEMO_USER = { id: DEMO_LOCAL_STORAGE_USER_ID, name: 'Demo User', email: DEMO_EMAIL, demo: true };

/** The demo user may have given a name; only the built-in one follows the language. */
export const isNamelessDemo = ({ id, name }: Pick<UserInfo, 'id' | 'name'>) => isDemoId(id) && name === DEMO_USER.name;

export const inferIsDemoUser = (user: Partial<UserInfo>) =>
  Boolean(user.demo) || isDemoId(user.id) || isDemoEmail(user.email);

export const normalizeCorporateId = (value: unknown) => String(value ?? '').trim() || null;

const companyFields = (user: Partial<UserInfo>) => [user.sirketId, user.companyId, user.corporateId, user.kurumsalId];

/** Normalises every field and drops unknown ones. */
export function toUserInfo(user: Partial<UserInfo>): UserInfo {
  return {
    id: user.id ?? DEMO_USER.id,
    name: user.name ?? DEMO_USER.name,
    email: user.email ?? DEMO_USER.email,
    kilo: user.kilo ?? null,
    boy: user.boy ?? null,
    demo: inferIsDemoUser(user),
    sirketId: normalizeCorporateId(user.sirketId),
    companyId: normalizeCorporateId(user.companyId),
    corporateId: normalizeCorporateId(user.corporateId),
    kurumsalId: normalizeCorporateId(user.kurumsalId),
    kurumsalUye: Boolean(user.kurumsalUye),
    corporateMember: Boolean(user.corporateMember),
    role: user.role ?? null,
    userType: user.userType ?? null,
  };
}

/** The record that a sign-in stores: `sirketId` takes the first company id given under any name. */
export const toStoredUser = (user: Partial<UserInfo>): UserInfo =>
  toUserInfo({ ...user, sirketId: companyFields(user).find((id) => id != null) });

/** Decides only what the app shows; the backend decides the rights from the session on its own calls. */
export function resolveCorporateAccess(user: UserInfo): CorporateAccessState {
  const corporateId = companyFields(user).map(normalizeCorporateId).find(Boolean) ?? null;
  const role = String(user.role ?? user.userType ?? '')
    .trim()
    .toLowerCase();
  const isDemoUser = Boolean(user.demo) || isDemoEmail(user.email);
  const isCorporateMember =
    corporateId !== null ||
    Boolean(user.kurumsalUye || user.corporateMember) ||
    role.includes('corporate') ||
    role.includes('kurumsal');
  return { isDemoUser, isCorporateMember, isAllowed: isDemoUser || isCorporateMember, corporateId };
}

/**
 * Machine-made names such as "ayse_yilmaz". A person's is left alone: "Anne-Marie" has a capital letter, and the hyphen of
 * "עדי-לי" stands in a script without any, as does Georgian, whose letters Unicode counts as small ones.
 */
export const isSlugLikeDisplayName = (name: string) =>
  /_|-(?![\p{Lo}\p{Script=Georgian}])/u.test(name) && !/\p{Lu}/u.test(name);

export const humanizeDisplayName = (name: string) =>
  name
    .split(/[\s_-]+/)
    .filter(Boolean)
    .map((word) => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase())
    .join(' ');

/** The name to show for a signed-in account: a person's own words before a machine's. */
export function accountName(recordName: string, userName: string, email: string): string {
  const names = [recordName.trim(), userName.trim()];
  return (
    names.find((name) => name !== '' && !isSlugLikeDisplayName(name)) ??
    (humanizeDisplayName(userName) || humanizeDisplayName(recordName) || email)
  );
}
