import { i18n } from '../../core/i18n/i18n.ts';
import type { DialogButton } from '../../phone/contract.ts';
import { phone } from '../../phone/index.ts';

/** Asks before `action` is done. */
export const confirm = (title: string, question: string, action: DialogButton) =>
  phone.dialogs.alert(title, question, [{ text: i18n.t('adminDashboard.actions.cancel'), style: 'cancel' }, action]);
