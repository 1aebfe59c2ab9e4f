/*
 * Names a member's status: the four listed are translated, another is shown as it stands, and an
 * empty one gives `UNKNOWN`.
 */
import { UNKNOWN } from '../../core/i18n/format.ts';
import { i18n } from '../../core/i18n/i18n.ts';

const STATUSES = ['active', 'inactive', 'suspended', 'banned'];

export const statusText = (status: string) =>
  STATUSES.includes(status) ? i18n.t(`app.admin.status.${status}`) : status || UNKNOWN;
