/** A file of the app could not be fetched, or came damaged. */
export class MissingFile extends Error {
  override name = 'MissingFile';
  /** The server has it no more: there is a new version of the app. */
  readonly isGone: boolean;

  constructor(address: string, { isGone = false, cause }: { isGone?: boolean; cause?: unknown } = {}) {
    super(`${address} ${isGone ? 'is gone' : 'did not arrive'}`, { cause });
    this.isGone = isGone;
  }
}
