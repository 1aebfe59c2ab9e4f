import { mdiPill, mdiPlus } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { type ScreenProps, useAppNavigation } from '../../core/navigation/routes.ts';
import { nextAlarmOf } from '../../core/records/meddocs/documents.ts';
import { ReminderLimits } from '../../device/reminders/ReminderLimits.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import BelgeBosDurum from './BelgeBosDurum.tsx';
import { DocumentNotFound } from './DocumentNotFound.tsx';
import IlacKart from './IlacKart.tsx';
import { useDocument, useMedicineActions } from './useDocuments.ts';

export default function TespitEdilenIlaclarEkrani({ route }: ScreenProps<'TespitEdilenIlaclar'>) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const actions = useMedicineActions();
  const status = useDocument(route.params?.belgeId);

  const record = status.data;
  if (record === undefined) return <PendingState page of={status} />;
  // A medicine is stored in its document, so without one there is none to add.
  if (!record) return <DocumentNotFound title={t('documentModule.medicines.title')} />;
  const { id: belgeId, ilaclar: medicines } = record;
  return (
    <ScreenBody title={t('documentModule.medicines.title')} subtitle={t('documentModule.medicines.subtitle')}>
      {medicines.length === 0 && (
        <BelgeBosDurum
          icon={mdiPill}
          baslik={t('documentModule.medicines.emptyTitle')}
          aciklama={t('documentModule.medicines.emptyBody')}
          butonYazisi={t('documentModule.medicines.manualAddButton')}
          onPress={() => actions.add(belgeId)}
        />
      )}
      {medicines.some(nextAlarmOf) && <ReminderLimits />}
      {medicines.map((ilac) => (
        <IlacKart
          key={ilac.id}
          ilac={ilac}
          medicines={status.medicines}
          onDuzenle={() => actions.edit(ilac)}
          onSil={() => actions.remove(ilac, status.medicines)}
        />
      ))}
      <RaisedButton icon={mdiPlus} onClick={() => actions.add(belgeId)}>
        {t('documentModule.medicines.newMedicineButton')}
      </RaisedButton>
      <RaisedButton look="soft" tone="light" onClick={() => navigation.navigate('BelgeDetay', { belgeId })}>
        {t('documentModule.medicines.goDetailButton')}
      </RaisedButton>
    </ScreenBody>
  );
}
