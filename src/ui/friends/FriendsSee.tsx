import { useTranslation } from 'react-i18next';
import { StatusLine } from '../layout/StatusLine.tsx';

/** What a friendship opens to the other side. Stands over every place where a code is shared or used. */
export function FriendsSee() {
  const { t } = useTranslation();
  return <StatusLine>{t('app.social.friendsSee')}</StatusLine>;
}
