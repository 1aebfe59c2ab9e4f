/** The built-in demo user: everybody who tries the app without an account. The server refuses this address. */
export const DEMO_EMAIL = 'demo@velmora.example';
export const DEMO_LOCAL_STORAGE_USER_ID = '0';

const text = (value: unknown) => String(value ?? '').trim();

export const isDemoEmail = (email: unknown) => text(email).toLowerCase() === DEMO_EMAIL;
export const isDemoId = (id: unknown) => text(id) === DEMO_LOCAL_STORAGE_USER_ID;

/** Whose the session is, from the stored `userId`. Before the first sign-in there is none. */
export const sessionOwner = (stored: string | null | undefined) => text(stored) || DEMO_LOCAL_STORAGE_USER_ID;

/** An id that belongs to a person: neither missing nor the demo user's. */
export const isAccountId = (id: unknown) => text(id) !== '' && !isDemoId(id);
/** An address that belongs to a person. */
export const isAccountEmail = (email: unknown) => text(email) !== '' && !isDemoEmail(email);
