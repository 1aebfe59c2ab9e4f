import { mdiHistory, mdiPill } from '@mdi/js';
import { useTranslation } from 'react-i18next';
import { formatNumber } from '../../core/i18n/format.ts';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import {
  belgeKaydiniSil,
  belgeKayitlariniGetir,
  DOCUMENTS,
  nextAlarmOf,
} from '../../core/records/meddocs/documents.ts';
import type { DocumentRecord } from '../../core/records/meddocs/documentTypes.ts';
import { ReminderLimits } from '../../device/reminders/ReminderLimits.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { Badge } from '../../ui/layout/Badge.tsx';
import { Later } from '../../ui/layout/Later.tsx';
import { RowList } from '../../ui/layout/ListRow.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { tellFailure } from '../failures.ts';
import { typeLabel } from '../labels.ts';
import BelgeBosDurum from './BelgeBosDurum.tsx';
import { DocumentRow } from './DocumentRow.tsx';
import IlacKart from './IlacKart.tsx';
import { SourceCard } from './SourceCard.tsx';
import css from './screens.module.css';
import { useConfirm, useMedicineActions } from './useDocuments.ts';

const RECENT_SCANS = 3;
/** The cards that may be in sight at once. The rest is rendered after them. */
const FIRST_CARDS = 2;

export default function ReceteRaporTaraEkrani() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const actions = useMedicineActions();
  const status = useScreenData({ read: belgeKayitlariniGetir, watch: [DOCUMENTS] });

  const records = status.data;
  if (!records) return <PendingState page of={status} />;
  // A deleted document keeps its medicines.
  const medicines = records.flatMap((record) => record.ilaclar);
  const cards = medicines.map((ilac) => (
    <IlacKart
      key={ilac.id}
      ilac={ilac}
      medicines={medicines}
      onDuzenle={() => actions.edit(ilac)}
      onSil={() => actions.remove(ilac, medicines)}
    />
  ));
  return (
    <ScreenBody title={t('documentModule.scan.title')} subtitle={t('documentModule.scan.subtitle')}>
      <SourceCard />
      <RaisedButton look="soft" tone="light" icon={mdiHistory} onClick={() => navigation.navigate('TaramaGecmisi')}>
        {t('documentModule.scan.historyButton')}
      </RaisedButton>
      <h2 className={css.heading}>
        {t('documentModule.scan.myMedicinesTitle')} <Badge>{formatNumber(cards.length)}</Badge>
      </h2>
      {cards.length === 0 && (
        <BelgeBosDurum
          icon={mdiPill}
          baslik={t('documentModule.scan.noMedicineTitle')}
          aciklama={t('documentModule.scan.noMedicineBody')}
        />
      )}
      {medicines.some(nextAlarmOf) && <ReminderLimits />}
      {cards.slice(0, FIRST_CARDS)}
      <Later>
        {cards.slice(FIRST_CARDS)}
        <h2 className={css.heading}>{t('documentModule.scan.recentScansTitle')}</h2>
        <RecentScans records={records.filter((record) => !record.belgeSilindiMi).slice(0, RECENT_SCANS)} />
        <SectionCard tone="warning" title={t('documentModule.scan.warningTitle')}>
          <p>{t('documentModule.scan.warningBody')}</p>
        </SectionCard>
      </Later>
    </ScreenBody>
  );
}

function RecentScans({ records }: { records: DocumentRecord[] }) {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const confirm = useConfirm();

  const belgeyiSil = ({ id, dosyaAdi: name, ilaclar }: DocumentRecord) => {
    const question = t('documentModule.scan.deleteDocumentBody', { name });
    const body = ilaclar.some(nextAlarmOf) ? `${question}\n\n${t('app.meddocs.remindersStay')}` : question;
    confirm(t('documentModule.scan.deleteDocumentTitle'), body, () =>
      belgeKaydiniSil(id).catch((error) =>
        tellFailure(
          error,
          'documentModule.scan.deleteDocumentFailedTitle',
          'documentModule.scan.deleteDocumentFailedBody',
        ),
      ),
    );
  };

  if (records.length === 0) {
    return (
      <BelgeBosDurum baslik={t('documentModule.scan.noScanTitle')} aciklama={t('documentModule.scan.noScanBody')} />
    );
  }
  return (
    <SectionCard>
      <RowList>
        {records.map((record) => (
          <DocumentRow
            key={record.id}
            record={record}
            line={t('documentModule.scan.recordMeta', {
              type: typeLabel(record.belgeTuru),
              count: record.ilaclar.length,
            })}
            onOpen={() => navigation.navigate('BelgeOnizleme', { belgeId: record.id })}
            onDelete={() => belgeyiSil(record)}
          />
        ))}
      </RowList>
    </SectionCard>
  );
}
