import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { RaisedButton } from '../../ui/forms/RaisedButton.tsx';
import { Modal } from '../../ui/layout/Modal.tsx';
import { OptionList } from '../../ui/pickers/OptionList.tsx';
import { getLocalizedNonWaterBeverageTitle } from './beverageCatalogue.ts';
import type { BeverageRow } from './beverageRules.ts';

interface BeverageRestorePickerProps {
  /** The drinks taken off the list today; without any there is nothing to render. */
  hidden: BeverageRow[];
  onRestore: (drink: BeverageRow) => void;
}

export function BeverageRestorePicker({ hidden, onRestore }: BeverageRestorePickerProps) {
  const { t } = useTranslation();
  const [isOpen, setOpen] = useState(false);
  if (hidden.length === 0) return null;
  return (
    <>
      <RaisedButton look="soft" tone="light" wide onClick={() => setOpen(true)}>
        {t('waterAnim.restoreBeverage')}
      </RaisedButton>
      {isOpen && (
        <Modal
          title={t('waterAnim.restoreBeverageTitle')}
          subtitle={t('waterAnim.restoreBeverageSubtitle')}
          onClose={() => setOpen(false)}
        >
          <OptionList
            label={t('waterAnim.restoreBeverageTitle')}
            options={hidden.map((drink) => ({
              value: drink.id,
              label: getLocalizedNonWaterBeverageTitle(drink, t),
              picture: drink.emoji,
            }))}
            onSelect={(id) => {
              const drink = hidden.find((one) => one.id === id);
              if (drink) onRestore(drink);
              setOpen(false);
            }}
          />
        </Modal>
      )}
    </>
  );
}
