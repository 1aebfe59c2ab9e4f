import { type ReactNode, useId } from 'react';
import css from './CheckRow.module.css';

interface CheckRowProps {
  checked: boolean;
  onChange: (checked: boolean) => void;
  /** What is wrong with leaving it as it is. */
  error?: ReactNode;
  /** The text beside the box. Links in it open what they name and leave the box alone. */
  children: ReactNode;
}

export function CheckRow({ checked, onChange, error, children }: CheckRowProps) {
  const id = useId();
  return (
    <div className={css.row}>
      <input
        id={id}
        type="checkbox"
        className={css.box}
        checked={checked}
        aria-invalid={error ? true : undefined}
        aria-describedby={error ? `${id}-error` : undefined}
        onChange={(event) => onChange(event.target.checked)}
      />
      <label className={css.text} htmlFor={id}>
        {children}
      </label>
      {error && (
        <p id={`${id}-error`} className={css.error}>
          {error}
        </p>
      )}
    </div>
  );
}
