import { mdiChevronDown } from '@mdi/js';
import { clsx } from 'clsx';
import { Icon } from '../layout/Icon.tsx';
import css from './PickerField.module.css';

interface PickerFieldProps {
  /** What is chosen. */
  caption: string;
  value: string;
  /** Invites to choose. */
  hint?: string;
  disabled?: boolean;
  /** One line where the texts allow it, for a place that has to stay low. */
  low?: boolean;
  onClick: () => void;
}

/** A button that shows a choice and opens the picker for it. */
export function PickerField({ caption, value, hint, disabled, low = false, onClick }: PickerFieldProps) {
  return (
    <button
      type="button"
      className={clsx(css.field, low && css.low)}
      disabled={disabled}
      aria-haspopup="dialog"
      onClick={onClick}
    >
      <span className={css.words}>
        <span className={css.caption}>{caption}</span>
        <span className={css.value}>{value}</span>
        {hint && <span className={css.hint}>{hint}</span>}
      </span>
      <Icon path={mdiChevronDown} className={css.sign} />
    </button>
  );
}
