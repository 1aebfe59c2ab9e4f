import { mdiFilePdfBox } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { formatDateTime } from '../../core/i18n/format.ts';
import { type ScreenProps, useAppNavigation } from '../../core/navigation/routes.ts';
import { nextAlarmOf } from '../../core/records/meddocs/documents.ts';
import { ReminderLimits } from '../../device/reminders/ReminderLimits.tsx';
import { StoredPicture } from '../../ui/camera/StoredPicture.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { EmptyState } from '../../ui/layout/EmptyState.tsx';
import { Icon } from '../../ui/layout/Icon.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { statusLabel, summaryLabel, typeLabel } from '../labels.ts';
import { DocumentNotFound } from './DocumentNotFound.tsx';
import IlacKart from './IlacKart.tsx';
import css from './screens.module.css';
import { useDocument, useMedicineActions } from './useDocuments.ts';

export default function BelgeDetayEkrani({ route }: ScreenProps<'BelgeDetay'>) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const actions = useMedicineActions();
  const status = useDocument(route.params?.belgeId);

  const record = status.data;
  if (record === undefined) return <PendingState page of={status} />;
  if (!record) return <DocumentNotFound title={t('documentModule.detail.title')} />;
  // A reminder's record outlasts its alarms: its course is over, it is switched off, or its medicine is replaced.
  const reminders = record.hatirlaticilar.filter(({ ilacId }) =>
    record.ilaclar.some((ilac) => ilac.id === ilacId && nextAlarmOf(ilac)),
  );
  return (
    <ScreenBody title={t('documentModule.detail.title')} subtitle={record.dosyaAdi}>
      {record.onizlemeUri && <StoredPicture uri={record.onizlemeUri} alt={record.dosyaAdi} whole />}
      {!record.onizlemeUri && !record.belgeSilindiMi && (
        <SectionCard>
          <EmptyState picture={<Icon path={mdiFilePdfBox} size={32} />} text={t('documentModule.detail.pdfLabel')} />
        </SectionCard>
      )}
      <SectionCard title={t('documentModule.detail.infoTitle')}>
        <div className={css.lines}>
          <p>{t('documentModule.common.typeLine', { value: typeLabel(record.belgeTuru) })}</p>
          <p>{t('documentModule.common.statusLine', { value: statusLabel(record) })}</p>
          <p>{t('documentModule.detail.createdAtLine', { value: formatDateTime(record.olusturmaTarihi) })}</p>
          <p>{t('documentModule.detail.summaryLine', { value: summaryLabel(record.belgeOzeti) })}</p>
        </div>
      </SectionCard>
      <SectionCard title={t('documentModule.detail.ocrTitle')}>
        <p className={css.text}>
          {record.ocrSonucu?.duzenlenmisMetin || record.ocrSonucu?.hamMetin || t('documentModule.detail.noOcr')}
        </p>
      </SectionCard>
      {record.ilaclar.length === 0 ? (
        <SectionCard title={t('documentModule.detail.medicinesTitle')}>
          <p className={css.text}>{t('documentModule.detail.noMedicine')}</p>
        </SectionCard>
      ) : (
        <h2 className={css.heading}>{t('documentModule.detail.medicinesTitle')}</h2>
      )}
      {record.ilaclar.map((ilac) => (
        <IlacKart key={ilac.id} ilac={ilac} medicines={status.medicines} onDuzenle={() => actions.edit(ilac)} />
      ))}
      <SectionCard title={t('documentModule.detail.remindersTitle')}>
        <div className={css.lines}>
          {reminders.length === 0 && <p className={css.text}>{t('documentModule.detail.noReminder')}</p>}
          {reminders.map(({ id, ilacAdi, plan }) => (
            <p key={id}>{t('documentModule.detail.reminderLine', { name: ilacAdi, times: plan.saatler.join(', ') })}</p>
          ))}
          {reminders.length > 0 && <ReminderLimits />}
        </div>
      </SectionCard>
      <RaisedButton onClick={() => navigation.navigate('TespitEdilenIlaclar', { belgeId: record.id })}>
        {t('documentModule.detail.editMedicinesButton')}
      </RaisedButton>
    </ScreenBody>
  );
}
