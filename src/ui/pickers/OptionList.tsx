import { mdiCheck } from '@mdi/js';
import type { ReactNode } from 'react';
import { Icon } from '../layout/Icon.tsx';
import css from './OptionList.module.css';

export interface Option<T> {
  value: T;
  label: string;
  hint?: string;
  /** An emoji, a flag, an `Icon`. */
  picture?: ReactNode;
  disabled?: boolean;
}

interface OptionListProps<T> {
  /** The spoken name of the list. */
  label: string;
  options: Option<T>[];
  selected?: T;
  onSelect: (value: T) => void;
}

/** In a dialog a long list opens on its current option. The dialog is shown a frame after its content mounts. */
function revealSelected(list: HTMLUListElement | null) {
  requestAnimationFrame(() => {
    if (list?.closest('dialog')) list.querySelector('[aria-pressed="true"]')?.scrollIntoView({ block: 'center' });
  });
}

/** One under the other, the current one with a check mark. A tap chooses at once. */
export function OptionList<T extends string | number>({ label, options, selected, onSelect }: OptionListProps<T>) {
  return (
    <ul ref={revealSelected} className={css.list} aria-label={label}>
      {options.map(({ value, label: text, hint, picture, disabled }) => (
        <li key={value}>
          <button
            type="button"
            className={css.option}
            disabled={disabled}
            aria-pressed={value === selected}
            onClick={() => onSelect(value)}
          >
            {picture && (
              <span className={css.picture} aria-hidden="true">
                {picture}
              </span>
            )}
            <span className={css.words}>
              <span>{text}</span>
              {hint && <span className={css.hint}>{hint}</span>}
            </span>
            {value === selected && <Icon path={mdiCheck} className={css.check} />}
          </button>
        </li>
      ))}
    </ul>
  );
}
