import { backKey } from './backKey.ts';

/** What the layer needs to build its few elements without a framework. */
export function element<K extends keyof HTMLElementTagNameMap>(
  tag: K,
  properties: Partial<HTMLElementTagNameMap[K]>,
  ...children: (Node | string)[]
): HTMLElementTagNameMap[K] {
  const made = Object.assign(document.createElement(tag), properties);
  made.append(...children);
  return made;
}

const openModals = new Set<{ show(): void; hide(): void; leave?: () => void }>();

/** As if the Back key were pressed for each that is not urgent. */
export function leaveModals(): void {
  for (const modal of [...openModals]) modal.leave?.();
}

/** Hides all that are open, without an answer. Returns the function that shows them again. */
export function setModalsAside(): () => void {
  const aside = [...openModals];
  for (const modal of aside) modal.hide();
  return () => {
    for (const modal of aside) if (openModals.has(modal)) modal.show();
  };
}

/**
 * Shows a dialog above everything else. Back reaches `onBack` as the key that the navigator hands on, or as the
 * dialog's own `cancel` event; which of the two depends on the phone. Returns the function that closes it.
 */
export function showModal(dialog: HTMLDialogElement, onBack: () => void, isUrgent = false): () => void {
  let letGo = () => {};
  let isShown = false;
  const modal = {
    leave: isUrgent ? undefined : onBack,
    show() {
      letGo = backKey.hold(onBack);
      isShown = true;
      dialog.showModal();
    },
    hide() {
      letGo();
      isShown = false;
      dialog.close(); // gives the focus back to where it was
    },
  };
  dialog.addEventListener('cancel', (event) => {
    if (event.target !== dialog) return;
    event.preventDefault();
    onBack();
  });
  dialog.addEventListener('close', () => {
    if (isShown && !dialog.open) onBack(); // closed by the browser itself
  });
  document.body.append(dialog);
  openModals.add(modal);
  modal.show();
  return () => {
    openModals.delete(modal);
    modal.hide();
    dialog.remove();
  };
}
