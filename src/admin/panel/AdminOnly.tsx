/*
 * Puts admin content behind a check of the user's role: the children render once the role has been
 * read as 'admin', with a pending state until then. Another role gets the refusal page, which is
 * exported by itself so that a screen can also show it later.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { NoAccess } from '../NoAccess.tsx';

export function AdminRefusal() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  return (
    <NoAccess
      eyebrow={t('adminDashboard.eyebrow')}
      title={t('app.admin.refusedTitle')}
      body={t('app.admin.refusedBody')}
      action={t('adminDashboard.actions.backHome')}
      onLeave={() => navigation.navigate('AnaSayfaCanliEntegre')}
    />
  );
}

/** Decides only what is shown: the server checks the session's role on every call. */
export function AdminOnly({ children }: { children: ReactNode }) {
  const access = useScreenData({ read: async (user) => user.role === 'admin' });
  // Undefined means no answer yet and must stay apart from false. A plain falsy test would show
  // the refusal to an administrator while the role is still being read.
  if (access.data === undefined) return <PendingState page of={access} />;
  return access.data ? children : <AdminRefusal />;
}
