import { memo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useTranslation } from 'react-i18next';
import { LinkButton } from '../../ui/forms/LinkButton.tsx';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { useLosingAim } from '../../ui/hooks/useLosingAim.ts';
import { SectionCard } from '../../ui/layout/SectionCard.tsx';
import { BeverageLine } from './BeverageLine.tsx';
import { BeverageRestorePicker } from './BeverageRestorePicker.tsx';
import { CustomBeverageModal } from './CustomBeverageModal.tsx';
import { useBeverages } from './useBeverages.ts';

const SHOWN_AT_FIRST = 6;

/** The drinks other than water. They count as calories, not as glasses. */
export const BeverageCard = memo(function BeverageCard({ userId }: { userId: string }) {
  const { t } = useTranslation();
  const { rows, hidden, changeBeverage, restoreBeverage, saveCustomDrink } = useBeverages(userId);
  const isToBurn = useLosingAim();
  const [isWhole, setWhole] = useState(false);
  const [isAdding, setAdding] = useState(false);
  const hasMore = !isWhole && rows.length > SHOWN_AT_FIRST;
  const list = useRef<HTMLUListElement>(null);

  /** The button goes, so the focus moves to the first drink that it has brought. */
  const showAll = () => {
    flushSync(() => setWhole(true));
    list.current?.children[SHOWN_AT_FIRST]?.querySelector('button')?.focus({ preventScroll: true });
  };

  return (
    <SectionCard title={t('waterAnim.beverageTitle')} hint={isToBurn && t('waterAnim.beverageSubtitle')}>
      <ul ref={list}>
        {(hasMore ? rows.slice(0, SHOWN_AT_FIRST) : rows).map((row) => (
          <BeverageLine key={row.id} drink={row} onChange={changeBeverage} />
        ))}
      </ul>
      {hasMore && <LinkButton onClick={showAll}>{t('app.water.allBeverages', { count: rows.length })}</LinkButton>}
      <RaisedButton look="soft" tone="light" wide onClick={() => setAdding(true)}>
        {t('waterAnim.customBeverageCta')}
      </RaisedButton>
      <BeverageRestorePicker hidden={hidden} onRestore={restoreBeverage} />
      {isAdding && <CustomBeverageModal onSave={saveCustomDrink} onClose={() => setAdding(false)} />}
    </SectionCard>
  );
});
