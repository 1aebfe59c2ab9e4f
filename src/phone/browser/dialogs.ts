import type { DialogButton, Dialogs } from '../contract.ts';
import css from './dialogs.module.css';
import { element, leaveModals, setModalsAside, showModal } from './modal.ts';
import { text } from './text.ts';

let last: Promise<void> = Promise.resolve();
let held: Promise<void> = Promise.resolve();
const waiting = new Map<string, Promise<void>>();
/** Counts the calls of `closeAll`. */
let closings = 0;

export const dialogs: Dialogs = {
  alert(title, message = '', buttons = [], isUrgent = false) {
    const shown = buttons.length > 0 ? buttons : [{ text: text('common.ok', 'OK') }];
    const enqueue = () => {
      const before = closings;
      const next = async () => {
        await held;
        if (isUrgent || before === closings) await ask(title, message, shown, isUrgent);
      };
      last = last.then(next, next);
      return last;
    };
    if (shown.some((button) => button.onPress)) return enqueue();
    // A message that repeats itself while nobody looks is read once.
    const same = JSON.stringify([title, message, shown]);
    const already = waiting.get(same);
    if (already) return already;
    const mine = enqueue().finally(() => waiting.delete(same));
    waiting.set(same, mine);
    return mine;
  },
  hold() {
    const { promise, resolve } = Promise.withResolvers<void>();
    held = held.then(() => promise);
    return resolve;
  },
  setAside() {
    const bringBack = setModalsAside();
    const unanswered = last;
    last = Promise.resolve();
    waiting.clear(); // the same message can be shown again
    return () => {
      last = Promise.all([last, unanswered]).then(() => {});
      bringBack();
    };
  },
  closeAll() {
    closings += 1;
    leaveModals();
  },
};

function ask(title: string, message: string, buttons: DialogButton[], isUrgent: boolean): Promise<void> {
  return new Promise((resolve) => {
    const cancel = buttons.find((button) => button.style === 'cancel');
    const others = buttons.filter((button) => button !== cancel);
    const answer = (button: DialogButton | undefined) => {
      close();
      try {
        button?.onPress?.();
      } catch (error) {
        reportError(error); // the next dialog still has to come
      }
      resolve();
    };
    const look = (button: DialogButton) => {
      if (button === cancel && others.length > 0) return css.quiet;
      if (button.style === 'destructive') return css.destructive;
      return others.length > 1 && button.style !== 'main' ? css.choice : css.main;
    };
    // Enter answers what was asked for, but never deletes anything.
    const first = cancel && others.some((button) => button.style === 'destructive') ? cancel : others[0];
    const draw = (button: DialogButton) =>
      element(
        'button',
        {
          type: 'button',
          dir: 'auto',
          className: `${css.button} ${look(button)}`,
          autofocus: button === first,
          onclick: () => answer(button),
        },
        button.text,
      );

    // Side by side the way out is on the left; in a list it comes last. Without one the order is the caller's.
    const listed = buttons.length > (cancel ? 2 : 1);
    const ordered = !cancel ? buttons : listed ? [...others, cancel] : [cancel, ...others];
    const dialog = element(
      'dialog',
      { className: css.dialog, role: 'alertdialog', ariaLabel: title || message },
      element(
        'div',
        { className: css.text },
        ...(title ? [element('h2', { dir: 'auto' }, title)] : []),
        ...(message ? [element('p', { dir: 'auto', id: 'phone-dialog-message' }, message)] : []),
      ),
      element('div', { className: listed ? css.list : css.row }, ...ordered.map(draw)),
    );
    if (message && title) dialog.setAttribute('aria-describedby', 'phone-dialog-message');
    const leave = () => answer(cancel ?? (buttons.length === 1 ? buttons[0] : undefined));
    const close = showModal(dialog, leave, isUrgent);
    dialog.scrollTop = 0; // the focus has scrolled a long text to its end
  });
}
