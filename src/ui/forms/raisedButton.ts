import type { CSSProperties } from 'react';

/**
 * The two raised looks. They carry no colour: a button lays its own style over them,
 * `style={{ ...raisedButtonBase, background: … }}`, and its own values win.
 */
export const raisedButtonBase: CSSProperties = {
  boxShadow: '0 4px 8px rgb(16 32 51 / 16%)',
  borderBottom: '3px solid rgb(16 32 51 / 16%)',
};

export const raisedButtonSoft: CSSProperties = {
  boxShadow: '0 3px 6px rgb(16 32 51 / 12%)',
  borderBottom: '2px solid rgb(16 32 51 / 14%)',
};
