import type { ReactNode } from 'react';
import css from './ChoiceChips.module.css';

interface Chip<T> {
  value: T;
  label: string;
  /** An emoji or an `Icon`. */
  picture?: ReactNode;
  disabled?: boolean;
}

interface ChoiceChipsProps<T> {
  /** The spoken name of the choice. */
  label: string;
  chips: Chip<T>[];
  /** The chosen one, or all chosen ones. */
  selected: T | readonly T[] | undefined;
  /** Gets the tapped chip; what that means for the others is the screen's matter. */
  onSelect: (value: T) => void;
  /** One row that scrolls sideways in place of several rows. */
  sideways?: boolean;
}

export function ChoiceChips<T extends string | number>(props: ChoiceChipsProps<T>) {
  const { label, chips, selected, onSelect, sideways = false } = props;
  const isSelected = (value: T) => (Array.isArray(selected) ? selected.includes(value) : value === selected);
  return (
    <fieldset className={sideways ? css.sideways : css.chips} aria-label={label}>
      {chips.map(({ value, label: text, picture, disabled }) => (
        <button
          key={value}
          type="button"
          className={css.chip}
          disabled={disabled}
          aria-pressed={isSelected(value)}
          onClick={() => onSelect(value)}
        >
          {picture && <span aria-hidden="true">{picture}</span>}
          {text}
        </button>
      ))}
    </fieldset>
  );
}
