import { mdiCheck } from '@mdi/js';
import { clsx } from 'clsx';
import type { ComponentProps, ReactNode } from 'react';
import { Icon } from '../layout/Icon.tsx';
import { Spinner } from '../layout/Spinner.tsx';
import css from './RaisedButton.module.css';
import { raisedButtonBase, raisedButtonSoft } from './raisedButton.ts';

interface RaisedButtonProps extends ComponentProps<'button'> {
  /** A button with an icon alone needs an `aria-label`. */
  children?: ReactNode;
  look?: 'base' | 'soft';
  /**
   * `light` is the quiet one beside a blue one, `clear` the one on a coloured card.
   * A face of its own colour goes in `style.background`.
   */
  tone?: 'blue' | 'light' | 'clear' | 'slate' | 'success' | 'danger';
  /** A path of `@mdi/js`. */
  icon?: string;
  /** Shows a ring in the icon's place and takes no taps. */
  busy?: boolean;
  /** Stands for the children while busy. */
  busyLabel?: ReactNode;
  /** Shows a check mark in the icon's place. */
  done?: boolean;
  /** For rows with several buttons and for the head of a card. */
  small?: boolean;
  /** As wide as the place it stands in. Buttons side by side share it in a `ButtonRow`. */
  wide?: boolean;
}

export function RaisedButton({
  children,
  look = 'base',
  tone = 'blue',
  icon,
  busy = false,
  busyLabel,
  done = false,
  small = false,
  wide = false,
  disabled,
  className,
  style,
  onClick,
  ...rest
}: RaisedButtonProps) {
  const lead = busy ? <Spinner /> : done ? <Icon path={mdiCheck} size={20} /> : icon && <Icon path={icon} size={20} />;
  return (
    <button
      type="button"
      {...rest}
      className={clsx(css.button, css[tone], small && css.small, wide && css.wide, className)}
      style={{ ...(look === 'soft' ? raisedButtonSoft : raisedButtonBase), ...style }}
      disabled={disabled}
      // A busy button stays reachable, so that the focus is not lost while it works.
      aria-disabled={busy || undefined}
      aria-busy={busy || undefined}
      onClick={busy ? (event) => event.preventDefault() : onClick}
    >
      {lead}
      {children && <span className={css.label}>{busy && busyLabel ? busyLabel : children}</span>}
    </button>
  );
}

/** Buttons side by side with equal widths; they wrap when their texts need it. */
export function ButtonRow({ children }: { children: ReactNode }) {
  return <div className={css.row}>{children}</div>;
}
