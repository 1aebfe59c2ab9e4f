import { type PointerEvent, useEffect, useId, useRef, useState } from 'react';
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
  /** Gets the new value when the finger or the key is let go. */
  onChange: (value: number) => void;
  /** Follows the finger, for what else shows the value. Undefined once it is gone. */
  onDrag?: (value: number | undefined) => void;
}

/** A scrolling page reports it at least this often. */
const SCROLL_EVENT_GAP_MS = 100;

/** The browser moves it at the first touch, also of a finger that only scrolls or stops the page: nothing changes then. */
export function Slider({ label, format, onChange, onDrag, ...input }: SliderProps) {
  const id = useId();
  const isHeld = useRef(false);
  const scrolledAt = useRef(Number.NEGATIVE_INFINITY);
  const stopsScroll = useRef(false);
  const [dragged, setDragged] = useState<number>();
  const value = dragged ?? input.value;

  useEffect(() => {
    const noteScroll = ({ timeStamp }: Event) => {
      scrolledAt.current = timeStamp;
    };
    addEventListener('scroll', noteScroll, true);
    return () => removeEventListener('scroll', noteScroll, true);
  }, []);

  const drag = (to?: number) => {
    setDragged(to);
    onDrag?.(to);
  };
  const hold = () => {
    isHeld.current = true;
  };
  const touch = ({ pointerType, timeStamp }: PointerEvent) => {
    stopsScroll.current = pointerType === 'touch' && timeStamp - scrolledAt.current < SCROLL_EVENT_GAP_MS;
    hold();
  };
  const drop = () => {
    isHeld.current = false;
    stopsScroll.current = false;
    drag(undefined);
  };
  const letGo = () => {
    drop();
    if (dragged !== undefined) onChange(dragged);
  };

  return (
    <div className={css.slider}>
      <div className={css.ends}>
        <label htmlFor={id}>{label}</label>
        <strong aria-hidden="true">{format(value)}</strong>
      </div>
      <input
        {...input}
        id={id}
        type="range"
        className={css.input}
        value={value}
        aria-valuetext={format(value)}
        // A screen reader changes the value without a key or a finger.
        onChange={({ target }) => {
          if (!isHeld.current) onChange(target.valueAsNumber);
          else if (!stopsScroll.current) drag(target.valueAsNumber);
        }}
        onPointerDown={touch}
        onKeyDown={hold}
        onPointerUp={letGo}
        onKeyUp={letGo}
        onBlur={letGo}
        // A scroll has begun; or the phone takes the touch away, say for a call: then `touchcancel` follows in this task.
        onPointerCancel={() => setTimeout(drop)}
        onTouchCancel={letGo}
      />
      <div className={css.scale} aria-hidden="true">
        <span>{format(input.min)}</span>
        <span>{format(input.max)}</span>
      </div>
    </div>
  );
}
