import { useId } from 'react';
import css from './Slider.module.css';

interface SliderProps {
  label: string;
  value: number;
  min: number;
  max: number;
  step?: number;
  /** The value as it is read, also for the two ends of the scale: "2,000 kcal". */
  format: (value: number) => string;
  disabled?: boolean;
  onChange: (value: number) => void;
  /** The finger or the key was let go, or a scroll has taken the finger over. */
  onRelease?: () => void;
}

export function Slider({ label, format, onChange, onRelease, ...input }: SliderProps) {
  const id = useId();
  return (
    <div className={css.slider}>
      <div className={css.ends}>
        <label htmlFor={id}>{label}</label>
        <strong aria-hidden="true">{format(input.value)}</strong>
      </div>
      <input
        id={id}
        type="range"
        className={css.input}
        aria-valuetext={format(input.value)}
        onChange={(event) => onChange(event.target.valueAsNumber)}
        onPointerUp={onRelease}
        onPointerCancel={onRelease}
        onKeyUp={onRelease}
        {...input}
      />
      <div className={css.scale} aria-hidden="true">
        <span>{format(input.min)}</span>
        <span>{format(input.max)}</span>
      </div>
    </div>
  );
}
