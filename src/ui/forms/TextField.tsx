import { type InputHTMLAttributes, type ReactNode, useId, useState } from 'react';
import { withLatinDigits } from '../../shared/numbers.ts';
import css from './TextField.module.css';

interface TextFieldProps extends Omit<InputHTMLAttributes<HTMLInputElement>, 'onChange' | 'value' | 'size'> {
  label: string;
  value: string;
  onChange: (text: string) => void;
  /** Stands behind the text inside the field: a unit, a button. */
  suffix?: ReactNode;
  hint?: ReactNode;
  /** What is wrong with the text; stands in place of the hint. */
  error?: ReactNode;
  /** More than one line of text: that many are shown. */
  lines?: number;
}

/** The server refuses longer names and titles. */
const MAX_LINE_LENGTH = 200;

/** Writes Latin digits into the field itself, because React would move the caret to the end: "+95 13|4" became "+95 142". */
function readNumber(input: HTMLInputElement): string {
  const latin = withLatinDigits(input.value);
  if (latin !== input.value) {
    const caret = input.selectionStart;
    input.value = latin;
    input.setSelectionRange(caret, caret);
  }
  return latin;
}

/** `type`, `inputMode`, `autoComplete`, `placeholder` and their like go on to the field itself. */
export function TextField({ label, value, onChange, suffix, hint, error, lines = 1, ...field }: TextFieldProps) {
  const id = useId();
  const note = error || hint;
  const isNumber = field.type === 'tel' || field.inputMode === 'numeric' || field.inputMode === 'decimal';
  // While a keyboard composes, a changed value would make it write everything twice, so its own text stays in the field.
  const [composed, setComposed] = useState('');
  const shared = {
    id,
    value,
    className: css.input,
    'aria-invalid': error ? true : undefined,
    'aria-describedby': note ? `${id}-note` : undefined,
  };
  return (
    <div className={css.field}>
      <label className={css.label} htmlFor={id}>
        {label}
      </label>
      <div className={css.box}>
        {lines > 1 ? (
          <textarea
            {...shared}
            rows={lines}
            placeholder={field.placeholder}
            maxLength={field.maxLength}
            disabled={field.disabled}
            readOnly={field.readOnly}
            onChange={(event) => onChange(event.target.value)}
          />
        ) : (
          <input
            maxLength={MAX_LINE_LENGTH}
            {...field}
            {...shared}
            value={composed || value}
            onChange={({ target, nativeEvent }) => {
              const isComposing = isNumber && (nativeEvent as InputEvent).isComposing;
              setComposed(isComposing ? target.value : '');
              if (isComposing) onChange(withLatinDigits(target.value));
              else onChange(isNumber ? readNumber(target) : target.value);
            }}
            onCompositionEnd={({ currentTarget }) => {
              setComposed('');
              // Some browsers tell the last change only now.
              if (isNumber && readNumber(currentTarget) !== value) onChange(currentTarget.value);
            }}
          />
        )}
        {suffix && <span className={css.suffix}>{suffix}</span>}
      </div>
      {note && (
        <p id={`${id}-note`} className={error ? css.error : css.hint}>
          {note}
        </p>
      )}
    </div>
  );
}

/** Fields side by side; they go one under the other when there is no room. */
export function FieldRow({ children }: { children: ReactNode }) {
  return <div className={css.row}>{children}</div>;
}
