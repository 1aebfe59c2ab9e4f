import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { RaisedButton } from '../forms/RaisedButton.tsx';
import { Modal } from '../layout/Modal.tsx';
import { PickerField } from './PickerField.tsx';
import { Wheel } from './Wheel.tsx';
import css from './WheelPicker.module.css';

interface WheelPickerProps {
  caption: string;
  /** The current value as the button shows it. */
  value: string;
  hint?: string;
  /** Heads the card; the caption by default. */
  title?: string;
  subtitle?: string;
  /** One wheel, or several side by side. `selected` is the row that each opens on. */
  wheels: { label?: string; rows: string[]; selected: number }[];
  rowHeight?: number;
  viewport?: number;
  disabled?: boolean;
  /** A button of one line. */
  low?: boolean;
  /** Gets the chosen row of each wheel. Not called when the card is left in another way. */
  onSelect: (indexes: number[]) => void;
  /** Stands over the wheels: a choice of what they show. */
  children?: ReactNode;
}

/** A button with the current value that opens a card with one or more wheels. */
export function WheelPicker({ caption, value, hint, disabled, low, ...card }: WheelPickerProps) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <PickerField
        caption={caption}
        value={value}
        hint={hint}
        disabled={disabled}
        low={low}
        onClick={() => setIsOpen(true)}
      />
      {isOpen && <WheelCard caption={caption} {...card} close={() => setIsOpen(false)} />}
    </>
  );
}

type WheelCardProps = Omit<WheelPickerProps, 'value' | 'hint' | 'disabled' | 'low'> & { close: () => void };

function WheelCard({
  caption,
  title = caption,
  subtitle,
  wheels,
  rowHeight,
  viewport,
  onSelect,
  children,
  close,
}: WheelCardProps) {
  const { t } = useTranslation();
  const [indexes, setIndexes] = useState(() => wheels.map((wheel) => Math.max(wheel.selected, 0)));
  return (
    <Modal
      title={title}
      subtitle={subtitle}
      onClose={close}
      actions={
        <>
          <RaisedButton look="soft" tone="light" onClick={close}>
            {t('common.cancel')}
          </RaisedButton>
          <RaisedButton
            onClick={() => {
              onSelect(indexes);
              close();
            }}
          >
            {t('common.select')}
          </RaisedButton>
        </>
      }
    >
      {children}
      <div className={css.wheels}>
        {wheels.map(({ label = title, rows }, place) => (
          <Wheel
            key={label}
            label={label}
            rows={rows}
            selected={indexes[place] ?? 0}
            rowHeight={rowHeight}
            viewport={viewport}
            onSelect={(index) => setIndexes((all) => all.with(place, index))}
          />
        ))}
      </div>
    </Modal>
  );
}
