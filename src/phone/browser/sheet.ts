import { element, showModal } from './modal.ts';
import css from './sheet.module.css';
import { text } from './text.ts';

export interface Sheet {
  /** Adds a large button. `icon` is a path of `@mdi/js`. */
  add(label: string, icon: string, onPress: () => void): HTMLButtonElement;
  close(): void;
}

interface SheetOptions {
  title: string;
  hint?: string;
  /** Stays when somebody taps beside it: for what must not be lost by a stray touch. */
  stays?: boolean;
  onClosed(): void;
}

/** A bottom sheet of large buttons. Back and its last button close it. */
export function openSheet({ title, hint, stays, onClosed }: SheetOptions): Sheet {
  const close = () => {
    hide();
    onClosed();
  };
  const last = element(
    'button',
    { type: 'button', className: css.close, onclick: close },
    text('common.close', 'Close'),
  );
  const dialog = element(
    'dialog',
    { className: css.sheet, ariaLabel: title, tabIndex: -1 },
    element('h2', { dir: 'auto' }, title),
    ...(hint ? [element('p', { dir: 'auto', className: css.hint }, hint)] : []),
    last,
  );
  dialog.setAttribute('closedby', stays ? 'closerequest' : 'any');
  const hide = showModal(dialog, close);
  dialog.focus(); // its title is read out first
  return {
    close,
    add(label, icon, onPress) {
      const button = element(
        'button',
        { type: 'button', className: css.action, onclick: onPress },
        draw(icon),
        element('span', { dir: 'auto' }, label),
      );
      last.before(button);
      return button;
    },
  };
}

function draw(icon: string): SVGSVGElement {
  const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  svg.setAttribute('viewBox', '0 0 24 24');
  svg.setAttribute('aria-hidden', 'true');
  const path = document.createElementNS('http://www.w3.org/2000/svg', 'path');
  path.setAttribute('d', icon);
  svg.append(path);
  return svg;
}
