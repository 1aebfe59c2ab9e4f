import type { ComponentProps } from 'react';
import { TextField } from './TextField.tsx';

/** Keeps an address as it is typed: the browser's own e-mail field would cut blanks off, which some checks must see. */
export const EmailField = (props: ComponentProps<typeof TextField>) => (
  <TextField inputMode="email" autoCapitalize="none" autoCorrect="off" spellCheck={false} {...props} />
);
