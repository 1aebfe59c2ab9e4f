/*
 * Shows one member's details to administrators. The row handed over by the navigation fills the
 * screen at once, and a server read by the row's id replaces it when it succeeds. Both shapes end
 * up as one member object, which is turned into a map of display texts and drawn as label and
 * value rows. Without an id nothing is read and a warning takes the place of the card.
 */
import { mdiClose } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { formatDateTime, formatNumber, formatPoints, UNKNOWN } from '../../core/i18n/format.ts';
import { type ScreenProps, useAppNavigation } from '../../core/navigation/routes.ts';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { RefreshButton } from '../../ui/forms/RefreshButton.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { StatusLine } from '../../ui/layout/StatusLine.tsx';
import { ValueRow, ValueRows } from '../../ui/layout/ValueRows.tsx';
import { countryName } from '../CountriesCard.tsx';
import { messageOf } from '../serverCalls.ts';
import { useServerData } from '../useServerData.ts';
import { AdminOnly } from './AdminOnly.tsx';
import { statusText } from './memberStatus.ts';
import { type AdminUser, normalizeUserDetail } from './panelRules.ts';
import { loadUserDetail } from './panelService.ts';

export default function AdminUyeDetayEkrani({ route }: ScreenProps<'AdminUyeDetay'>) {
  return (
    <AdminOnly>
      <MemberDetail listed={route.params?.user} />
    </AdminOnly>
  );
}

/** Shows the panel's row at once, and the server's record when it comes. */
function MemberDetail({ listed }: { listed: AdminUser | undefined }) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const id = listed?.id;
  // Without an id the read answers null, so the same fallback below serves a missing member and a
  // read that has not finished.
  const detail = useServerData(async () => (id ? loadUserDetail(id) : null), id);
  // The server's record wins as soon as there is one. Spreading an undefined row gives an empty
  // object, so the normalizer gets an object even when the screen was opened without a member.
  const member = detail.data ?? normalizeUserDetail({ ...listed });
  // Each key is also the last part of an adminUserDetail.labels translation key, and the order
  // here is the order on the screen. A new entry therefore needs a label too. Empty values may
  // stay empty, because the row puts UNKNOWN in their place.
  const values = {
    id: member.id,
    username: member.username,
    name: member.name,
    email: member.email,
    phone: member.phone,
    country: member.country && countryName(member.country),
    department: member.department,
    status: statusText(member.status),
    corporate: t(member.corporate ? 'adminUserDetail.boolean.yes' : 'adminUserDetail.boolean.no'),
    company: member.company,
    score: formatPoints(member.score),
    age: formatNumber(member.age),
    createdAt: formatDateTime(member.createdAt),
  };

  // A failed read adds a line under the card and does not replace it, so the listed values stay
  // readable.
  return (
    <ScreenBody
      eyebrow={t('adminUserDetail.eyebrow')}
      title={id ? member.name || UNKNOWN : t('adminUserDetail.userNotFound')}
      subtitle={t('adminUserDetail.subtitle')}
      aside={
        <RaisedButton small look="soft" tone="light" icon={mdiClose} onClick={() => navigation.goBack()}>
          {t('common.close')}
        </RaisedButton>
      }
    >
      {id ? (
        <SectionCard title={t('adminUserDetail.sections.userInfo')} aside={<RefreshButton of={detail} />}>
          <ValueRows>
            {Object.entries(values).map(([key, value]) => (
              <ValueRow key={key} label={t(`adminUserDetail.labels.${key}`)} value={<bdi>{value || UNKNOWN}</bdi>} />
            ))}
          </ValueRows>
        </SectionCard>
      ) : (
        <StatusLine tone="warning">{t('adminUserDetail.statusOpenFailed')}</StatusLine>
      )}
      {detail.error !== undefined && (
        <StatusLine tone="danger">{messageOf(detail.error) || t('adminUserDetail.statusReadFailed')}</StatusLine>
      )}
    </ScreenBody>
  );
}
