import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { LinkButton } from '../../ui/LinkButton.tsx';
import { RaisedButton } from '../../ui/RaisedButton.tsx';
import { SectionCard } from '../../ui/SectionCard.tsx';
import { BeverageLine } from './BeverageLine.tsx';
import { BeverageRestorePicker } from './BeverageRestorePicker.tsx';
import { CustomBeverageModal } from './CustomBeverageModal.tsx';
import { useBeverages } from './useBeverages.ts';

const SHOWN_AT_FIRST = 6;

/** The drinks other than water. They count as calories, not as glasses. */
export function BeverageCard({ userId }: { userId: string }) {
  const { t } = useTranslation();
  const { rows, hidden, changeBeverage, restoreBeverage, saveCustomDrink } = useBeverages(userId);
  const [isWhole, setWhole] = useState(false);
  const [isAdding, setAdding] = useState(false);
  const hasMore = !isWhole && rows.length > SHOWN_AT_FIRST;
  return (
    <SectionCard title={t('waterAnim.beverageTitle')} hint={t('waterAnim.beverageSubtitle')}>
      <ul>
        {(hasMore ? rows.slice(0, SHOWN_AT_FIRST) : rows).map((row) => (
          <BeverageLine key={row.id} drink={row} onChange={(action) => changeBeverage(row, action)} />
        ))}
      </ul>
      {hasMore && (
        <LinkButton onClick={() => setWhole(true)}>{t('app.water.allBeverages', { count: rows.length })}</LinkButton>
      )}
      <RaisedButton look="soft" tone="light" wide onClick={() => setAdding(true)}>
        {t('waterAnim.customBeverageCta')}
      </RaisedButton>
      <BeverageRestorePicker hidden={hidden} onRestore={restoreBeverage} />
      {isAdding && <CustomBeverageModal onSave={saveCustomDrink} onClose={() => setAdding(false)} />}
    </SectionCard>
  );
}
