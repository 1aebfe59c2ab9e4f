import i18next from 'i18next';
import { needsNewVersion } from '../../newVersion.ts';

type Reason =
  | 'unsupported'
  | 'tooLarge'
  | 'gone'
  | 'badPicture'
  | 'badPdf'
  | 'lockedPdf'
  | 'longPdf'
  | 'needsInternet'
  | 'needsUpdate';

/** A failure whose message is written for the user. */
export class DocumentError extends Error {
  override name = 'DocumentError';

  constructor(reason: Reason, values: Record<string, number> = {}, cause?: unknown) {
    super(i18next.t(reason === 'gone' ? 'app.phone.fileGone' : `app.phone.document.${reason}`, values), { cause });
  }
}

/** For `catch`: rethrows any failure as this one. */
export const failWith =
  (reason: Reason) =>
  (cause: unknown): never => {
    throw new DocumentError(reason, {}, cause);
  };

/** For `catch`, where a part of the text reader could not be fetched. */
export const failToFetch = (cause: unknown): never =>
  failWith(needsNewVersion(cause) ? 'needsUpdate' : 'needsInternet')(cause);
