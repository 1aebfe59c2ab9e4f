import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { phone } from '../../phone/index.ts';
import { textOf } from '../rows.ts';
import { messageOf } from '../serverCalls.ts';
import { confirm } from './confirm.ts';
import type { AdminUser } from './panelRules.ts';
import { type MemberAction, moderateMember } from './panelService.ts';

export type Moderation = ReturnType<typeof useModeration>;

/** Delete, ban and suspend, each after a question. The rows change only through `reload`. */
export function useModeration(reload: () => Promise<void>) {
  const { t } = useTranslation();
  const [busyIds, setBusyIds] = useState<string[]>([]);

  return useMemo(() => {
    const titleOf = (member: AdminUser) => member.name || member.email;

    async function handleAdminUserAction(member: AdminUser, action: MemberAction) {
      setBusyIds((ids) => [...ids, member.id]);
      const text = await moderateMember(member.id, action).then(
        (reply) => reload().then(() => textOf(reply, 'message') || t('app.admin.actionDone')),
        (error) => messageOf(error) || t('app.admin.actionFailed'),
      );
      setBusyIds((ids) => ids.filter((id) => id !== member.id));
      await phone.dialogs.alert(titleOf(member), text);
    }

    const ask = (member: AdminUser, action: MemberAction) =>
      confirm(titleOf(member), t(`app.admin.confirm.${action.action}`, { ...action, email: member.email }), {
        text: t('adminDashboard.actions.confirm'),
        style: action.action === 'delete' ? 'destructive' : undefined,
        onPress: () => void handleAdminUserAction(member, action),
      });

    return { busyIds, ask };
  }, [busyIds, reload, t]);
}
