import { clsx } from 'clsx';
import type { ButtonHTMLAttributes } from 'react';
import css from './LinkButton.module.css';

/** The quiet way on: beside the title of a card, under a list or a form. */
export function LinkButton({ className, ...button }: ButtonHTMLAttributes<HTMLButtonElement>) {
  return <button type="button" {...button} className={clsx(css.link, className)} />;
}
