/*
 * Puts a question before each moderation action, then runs it, has the rows read again and reports
 * the result in a dialog. `ask` is the way in: it gathers the question and the effects, and only
 * its confirm button starts the action. Meanwhile `busyIds` names the members whose action is
 * running.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { phone } from '../../phone/index.ts';
import { textOf } from '../rows.ts';
import { messageOf } from '../serverCalls.ts';
import { confirm } from './confirm.ts';
import type { AdminUser } from './panelRules.ts';
import { type MemberAction, moderateMember } from './panelService.ts';

export type Moderation = ReturnType<typeof useModeration>;

/** What an action does to the member and to others, as names of texts under `app.admin.effects`. */
const effectsOf = (isDeleted: boolean, { status, managedCompany }: AdminUser) =>
  [
    isDeleted ? 'delete' : 'shutOut',
    isDeleted && ['banned', 'suspended'].includes(status) && 'staysBlocked',
    managedCompany && (isDeleted ? 'companyDeleted' : 'companyAlone'),
  ].filter(Boolean);

/** Delete, ban and suspend, each after a question. The rows change only through `reload`. */
export function useModeration(reload: () => Promise<void>) {
  const { t } = useTranslation();
  const [busyIds, setBusyIds] = useState<string[]>([]);

  return useMemo(() => {
    const titleOf = (member: AdminUser) => member.name || member.email;

    async function handleAdminUserAction(member: AdminUser, action: MemberAction) {
      // Updater functions work on the newest list, so actions on two members at once do not undo
      // each other's entries.
      setBusyIds((ids) => [...ids, member.id]);
      const text = await moderateMember(member.id, action).then(
        (reply) => reload().then(() => textOf(reply, 'message') || t('app.admin.actionDone')),
        (error) => messageOf(error) || t('app.admin.actionFailed'),
      );
      // Freed before the dialog is awaited, so the member is not busy while the message stands
      // open.
      setBusyIds((ids) => ids.filter((id) => id !== member.id));
      await phone.dialogs.alert(titleOf(member), text);
    }

    function ask(member: AdminUser, action: MemberAction) {
      const isDeleted = action.action === 'delete';
      const question = t(`app.admin.confirm.${action.action}`, { ...action, email: member.email });
      // Deleting a banned member who manages a company lists 'delete', 'staysBlocked' and
      // 'companyDeleted'; banning an active one lists 'shutOut' and 'companyAlone'.
      const effects = effectsOf(isDeleted, member).map((key) =>
        t(`app.admin.effects.${key}`, { ...member.managedCompany }),
      );
      return confirm(titleOf(member), [question, ...effects].join('\n\n'), {
        text: t('adminDashboard.actions.confirm'),
        style: isDeleted ? 'destructive' : undefined,
        onPress: () => void handleAdminUserAction(member, action),
      });
    }

    return { busyIds, ask };
  }, [busyIds, reload, t]);
}
