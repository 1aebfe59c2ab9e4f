import { useTranslation } from 'react-i18next';
import { useAppNavigation } from '../../core/navigation/routes.ts';
import { aktifBelgeKayitlariniGetir, DOCUMENTS } from '../../core/records/meddocs/documents.ts';
import { useScreenData } from '../../ui/hooks/useScreenData.ts';
import { RowList } from '../../ui/layout/ListRow.tsx';
import { PendingState } from '../../ui/layout/PendingState.tsx';
import { ScreenBody } from '../../ui/layout/ScreenBody.tsx';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { typeLabel } from '../labels.ts';
import BelgeBosDurum from './BelgeBosDurum.tsx';
import { DocumentRow } from './DocumentRow.tsx';

export default function TaramaGecmisiEkrani() {
  const { t } = useTranslation();
  const navigation = useAppNavigation();
  const status = useScreenData({ read: aktifBelgeKayitlariniGetir, watch: [DOCUMENTS] });

  const records = status.data;
  if (!records) return <PendingState page of={status} />;
  return (
    <ScreenBody title={t('documentModule.history.title')} subtitle={t('documentModule.history.subtitle')}>
      {records.length === 0 ? (
        <BelgeBosDurum
          baslik={t('documentModule.history.emptyTitle')}
          aciklama={t('documentModule.history.emptyBody')}
        />
      ) : (
        <SectionCard>
          <RowList>
            {records.map((record) => (
              <DocumentRow
                key={record.id}
                record={record}
                line={[
                  t('documentModule.common.typeLine', { value: typeLabel(record.belgeTuru) }),
                  t('documentModule.history.medicineCountLine', { count: record.ilaclar.length }),
                ].join(' · ')}
                onOpen={() => navigation.navigate('BelgeDetay', { belgeId: record.id })}
              />
            ))}
          </RowList>
        </SectionCard>
      )}
    </ScreenBody>
  );
}
