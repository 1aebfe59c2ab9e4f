import { useState } from 'react';
import { RaisedButton } from '../forms/RaisedButton.tsx';
import { Modal } from '../layout/Modal.tsx';
import { type Option, OptionList } from './OptionList.tsx';
import { PickerField } from './PickerField.tsx';

interface MenuPickerProps<T> {
  caption: string;
  hint?: string;
  title?: string;
  subtitle?: string;
  options: Option<T>[];
  /** When no option has this value, the last one stands for it. */
  selected: T;
  disabled?: boolean;
  /** The text of a button that closes the card, for options that fill the screen. */
  closeText?: string;
  onSelect: (value: T) => void;
}

/** A button with the current option that opens a card with all of them. A tap chooses and closes. */
export function MenuPicker<T extends string | number>(props: MenuPickerProps<T>) {
  const { caption, hint, title = caption, subtitle, options, selected, disabled, closeText, onSelect } = props;
  const [isOpen, setIsOpen] = useState(false);
  const close = () => setIsOpen(false);
  const current = options.find(({ value }) => value === selected) ?? options.at(-1);
  return (
    <>
      <PickerField
        caption={caption}
        value={current?.label ?? ''}
        hint={hint}
        disabled={disabled}
        onClick={() => setIsOpen(true)}
      />
      {isOpen && (
        <Modal
          title={title}
          subtitle={subtitle}
          onClose={close}
          actions={
            closeText && (
              <RaisedButton tone="light" onClick={close}>
                {closeText}
              </RaisedButton>
            )
          }
        >
          <OptionList
            label={title}
            options={options}
            selected={current?.value}
            onSelect={(value) => {
              onSelect(value);
              close();
            }}
          />
        </Modal>
      )}
    </>
  );
}
