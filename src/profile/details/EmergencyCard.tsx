/*
 * Draws the profile's emergency section from settings stored under the current user's id. The
 * stored settings are normalized, cut down to the contacts that may be shown, and become rows
 * whose tap goes through callLink to the phone's link opener. The two buttons below do not depend
 * on that data, so the safety screens can be reached while the list is pending or empty.
 */
import { mdiAlarmLightOutline, mdiHumanCane, mdiPhoneOutline } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import {
  EMERGENCY_SETTINGS,
  getEmergencySettings,
  getLocalEmergencySettings,
} from '../../core/records/safety/emergencySettings.ts';
import { phone } from '../../phone/index.ts';
import { normalizeSettings, visibleContacts } from '../../safety/emergency/contactRules.ts';
import { callLink } from '../../safety/emergency/message.ts';
import { ButtonRow, RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { Icon } from '../../ui/layout/Icon.tsx';
import { ListRow, RowList } from '../../ui/layout/ListRow.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { Lines } from './ProgressStat.tsx';

/** The contacts, a tap calls them, and the ways to the safety screens. */
export function EmergencyCard() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const status = useScreenData({
    // The settings pass through normalizeSettings before visibleContacts picks from them, so the
    // rows below work on the normalized form, not on the raw record.
    read: async ({ id }) => visibleContacts(normalizeSettings(await getLocalEmergencySettings(id))),
    // The card does not use the result of this call: the rows come from status.data alone. Fetched
    // settings can therefore show up only by way of the local record that read loads and watch
    // names.
    refresh: ({ id }) => getEmergencySettings(id),
    watch: [EMERGENCY_SETTINGS],
  });
  // A missing value means not loaded yet and shows the pending state, while an empty array is a
  // finished read without contacts and shows a text. A contact without a name uses its number as
  // the title, and its second line stays empty.
  const contacts = status.data;
  // The catch turns a link that could not be opened into an alert, so a failed tap on a contact
  // does not pass silently.
  const dial = (number: string) =>
    phone.links
      .open(callLink(number))
      .catch(() => phone.dialogs.alert(t('profileScreen.actionFailedTitle'), t('app.phone.links.failed')));
  return (
    <SectionCard title={t('profileScreen.emergencyContacts')}>
      {!contacts ? (
        <PendingState of={status} />
      ) : contacts.length === 0 ? (
        <Lines lines={[t('profileScreen.noEmergency')]} />
      ) : (
        <RowList>
          {contacts.map(({ id, name, phone: number }) => (
            <ListRow
              key={id}
              picture={<Icon path={mdiPhoneOutline} />}
              title={<bdi translate="no">{name || number}</bdi>}
              line={name && <bdi dir="ltr">{number}</bdi>}
              onClick={() => dial(number)}
            />
          ))}
        </RowList>
      )}
      <ButtonRow>
        <RaisedButton look="soft" icon={mdiAlarmLightOutline} onClick={() => navigation.navigate('ProfilAcilKontak')}>
          {t('profileScreen.addEmergency')}
        </RaisedButton>
        <RaisedButton look="soft" tone="light" icon={mdiHumanCane} onClick={() => navigation.navigate('DusmeAlgilama')}>
          {t('profileScreen.enableFall')}
        </RaisedButton>
      </ButtonRow>
    </SectionCard>
  );
}
