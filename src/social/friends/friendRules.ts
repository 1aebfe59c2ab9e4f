/** What a user's QR code holds. */
export const friendQrText = (inviteCode: string) => `VEFRIEND:${inviteCode}`;

/** The invite code in a scanned text, or null for any other QR code. */
export const parseInviteCode = (text: string) => /^(?:VEFRIEND:\s*)?(\d{6})$/.exec(text.trim())?.[1] ?? null;

/** A code that has not been read for this long has left the view. */
const OUT_OF_VIEW_MS = 3000;

/** Returns a test that is true once for a code, and again only after it has left the view. */
export function onceInView(): (text: string, now: number) => boolean {
  const lastSeen = new Map<string, number>();
  return (text, now) => {
    const before = lastSeen.get(text);
    lastSeen.set(text, now);
    return before === undefined || now - before > OUT_OF_VIEW_MS;
  };
}
