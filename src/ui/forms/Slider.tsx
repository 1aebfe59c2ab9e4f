import { useEffect, useId, useRef, useState } from 'react';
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

/** True while the fingers on the screen do something with the page: one has stopped its scrolling, or there are two. */
function usePageGesture() {
  const isGesture = useRef(false);
  useEffect(() => {
    const listening = new AbortController();
    let scrolledAt = Number.NEGATIVE_INFINITY;
    const noteScroll = ({ timeStamp }: Event) => {
      scrolledAt = timeStamp;
    };
    const noteFingers = ({ touches, timeStamp }: TouchEvent) => {
      const isNew = touches.length > 1 || timeStamp - scrolledAt < SCROLL_EVENT_GAP_MS;
      isGesture.current = touches.length > 0 && (isGesture.current || isNew);
    };
    addEventListener('scroll', noteScroll, { capture: true, signal: listening.signal });
    for (const type of ['touchstart', 'touchend', 'touchcancel'] as const)
      addEventListener(type, noteFingers, { signal: listening.signal });
    return () => listening.abort();
  }, []);
  return isGesture;
}

/** The browser moves it at the first touch, also when the finger only scrolls the page: then nothing changes. */
export function Slider({ label, format, onChange, onDrag, ...input }: SliderProps) {
  const id = useId();
  const isHeld = useRef(false);
  const isPageGesture = usePageGesture();
  const [dragged, setDragged] = useState<number>();
  const value = dragged ?? input.value;

  const drag = (to?: number) => {
    setDragged(to);
    onDrag?.(to);
  };
  const hold = () => {
    isHeld.current = true;
  };
  const drop = () => {
    isHeld.current = false;
    drag(undefined);
  };
  const letGo = () => {
    drop();
    if (dragged !== undefined && !isPageGesture.current) onChange(dragged);
  };
  const follow = (to: number) => {
    if (isPageGesture.current) return;
    if (isHeld.current) drag(to);
    else onChange(to); // a screen reader changes the value without a key or a finger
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
        onChange={({ target }) => follow(target.valueAsNumber)}
        onPointerDown={hold}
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
