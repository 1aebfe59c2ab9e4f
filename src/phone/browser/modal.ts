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

const shown = new Set<() => void>();

/** As if the Back key were pressed for each. */
export function leaveModals(): void {
  for (const onBack of [...shown]) onBack();
}

/**
 * Shows a dialog above everything else. Back reaches `onBack` as the key that the navigator hands on, or as the
 * dialog's own `cancel` event; which of the two depends on the phone. Returns the function that closes it.
 */
export function showModal(dialog: HTMLDialogElement, onBack: () => void, isUrgent = false): () => void {
  const letGo = backKey.hold(onBack);
  if (!isUrgent) shown.add(onBack);
  let open = true;
  dialog.addEventListener('cancel', (event) => {
    if (event.target !== dialog) return;
    event.preventDefault();
    onBack();
  });
  dialog.addEventListener('close', () => {
    if (open) onBack(); // closed by the browser itself
  });
  document.body.append(dialog);
  dialog.showModal();
  return () => {
    open = false;
    shown.delete(onBack);
    letGo();
    dialog.close(); // gives the focus back to where it was
    dialog.remove();
  };
}
