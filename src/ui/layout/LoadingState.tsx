import { clsx } from 'clsx';
import css from './LoadingState.module.css';
import { Spinner } from './Spinner.tsx';

interface LoadingStateProps {
  /** What is awaited, in words; spoken in any case. */
  label: string;
  /** Shows the words under the ring as well. */
  showLabel?: boolean;
  /** Fills the place of a whole screen instead of the place inside a card. */
  page?: boolean;
}

export function LoadingState({ label, showLabel = false, page = false }: LoadingStateProps) {
  return (
    <div className={clsx(css.loading, page && css.page)} role="status" data-loading>
      <Spinner size={page ? 40 : 28} />
      <span className={showLabel ? css.label : 'sr-only'}>{label}</span>
    </div>
  );
}
