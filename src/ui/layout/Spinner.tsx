import css from './Spinner.module.css';

interface SpinnerProps {
  /** In px at the normal text size. */
  size?: number;
}

/** The turning ring alone, in the colour of the text around it. Say beside it, or in `LoadingState`, what loads. */
export function Spinner({ size = 20 }: SpinnerProps) {
  return <span className={css.spinner} style={{ width: `${size / 16}rem` }} aria-hidden="true" />;
}
