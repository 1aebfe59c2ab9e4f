import { clsx } from 'clsx';
import css from './Icon.module.css';

interface IconProps {
  /** A path of `@mdi/js`, on its 24 by 24 grid. */
  path: string;
  /** In px at the normal text size; the icon grows with the text. */
  size?: number;
  /** Spoken name; without one the icon is decoration. */
  label?: string;
  className?: string;
}

export function Icon({ path, size = 24, label, className }: IconProps) {
  const side = `${size / 16}rem`;
  return (
    <svg
      className={clsx(css.icon, className)}
      viewBox="0 0 24 24"
      width={side}
      height={side}
      role={label ? 'img' : undefined}
      aria-label={label}
      aria-hidden={label ? undefined : true}
    >
      <path d={path} />
    </svg>
  );
}
