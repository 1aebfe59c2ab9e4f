import { i18n } from '../core/i18n/i18n.ts';
import { phone } from '../phone/index.ts';

/** A failure whose message is written for the user. */
export class MeddocsError extends Error {
  /** A key under `app.meddocs.error`. */
  readonly reason: string;

  constructor(reason: string) {
    super(i18n.t(`app.meddocs.error.${reason}`));
    this.reason = reason;
  }
}

/** What to tell the user. The browser's own messages are in English and of no help, so they give way to `fallbackKey`. */
export function messageOf(error: unknown, fallbackKey: string): string {
  const { name, message } = (error ?? {}) as Partial<Error>;
  if (name === 'QuotaExceededError') return i18n.t('app.meddocs.error.phoneFull');
  if (message && (error instanceof MeddocsError || name === 'DocumentError')) return message;
  console.warn('[Meddocs]', error);
  return i18n.t(fallbackKey);
}

export function tellFailure(error: unknown, titleKey: string, fallbackKey: string): void {
  if ((error as Error | undefined)?.name === 'QuotaExceededError') return; // the app tells of a full phone by itself
  void phone.dialogs.alert(i18n.t(titleKey), messageOf(error, fallbackKey));
}
