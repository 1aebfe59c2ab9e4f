import { NavigationContext } from '@react-navigation/core';
import { clsx } from 'clsx';
import {
  type ReactNode,
  use,
  useCallback,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useRef,
  useSyncExternalStore,
} from 'react';
import { phone } from '../../phone/index.ts';
import { ButtonRow } from '../forms/RaisedButton.tsx';
import css from './Modal.module.css';

interface ModalProps {
  title: string;
  subtitle?: ReactNode;
  /** A card in the middle, or a sheet from the lower edge: for forms and whatever is taller than a question. "full" is for an alarm. */
  kind?: 'card' | 'sheet' | 'full';
  /** A tap beside it, Back and Escape ask for this. */
  onClose: () => void;
  /** While something is saved nothing but its own end closes it. */
  locked?: boolean;
  /** For what a stray tap must not lose. Back and Escape still close. */
  staysOnTapOutside?: boolean;
  /** Buttons that stay in sight under long content. */
  actions?: ReactNode;
  children?: ReactNode;
}

/** The second tap of a double one comes within this time. */
const DOUBLE_TAP_MS = 300;

/** False while another screen covers the one that this is part of. */
function useIsOnTop(): boolean {
  const navigation = use(NavigationContext);
  const subscribe = useCallback(
    (listener: () => void) => {
      const ends = (['focus', 'blur'] as const).map((type) => navigation?.addListener(type, listener));
      return () => {
        for (const end of ends) end?.();
      };
    },
    [navigation],
  );
  return useSyncExternalStore(subscribe, () => navigation?.isFocused() ?? true);
}

/** Stands over the dimmed page for as long as it is rendered: `{isOpen && <Modal …>}`, so each opening starts afresh. */
export function Modal({
  title,
  subtitle,
  kind = 'card',
  onClose,
  locked = false,
  staysOnTapOutside = false,
  actions,
  children,
}: ModalProps) {
  const dialog = useRef<HTMLDialogElement>(null);
  const titleId = useId();
  const openedAt = useRef(0);
  /** The tap still belongs to the button that opened this: it neither chooses nor closes anything here. */
  const isStrayTap = useRef(false);
  const isOnTop = useIsOnTop();
  const askToClose = useEffectEvent(() => {
    if (!locked) onClose();
  });

  useLayoutEffect(() => {
    const shown = dialog.current;
    // In the browser's top layer it would take the taps meant for the screen that covers it.
    if (!shown || !isOnTop) return;
    // A browser may close a dialog without asking, when Back comes twice in a row.
    const closedByItself = () => {
      if (shown.open) return; // it has been uncovered since
      askToClose();
      if (shown.isConnected && !shown.open) shown.showModal();
    };
    shown.showModal();
    openedAt.current = performance.now();
    shown.scrollTop = 0; // the focus goes to the first control, and that may lie further down
    shown.addEventListener('close', closedByItself);
    const letGo = phone.backKey.hold(askToClose);
    return () => {
      letGo();
      shown.removeEventListener('close', closedByItself);
      shown.close(); // gives the focus back
    };
  }, [isOnTop]);

  return (
    <dialog
      ref={dialog}
      className={clsx(css.modal, css[kind])}
      aria-labelledby={titleId}
      closedby={staysOnTapOutside ? 'closerequest' : 'any'}
      onCancel={(event) => {
        if (event.target !== event.currentTarget) return; // a file field inside has one of its own
        event.preventDefault();
        if (!isStrayTap.current) askToClose();
      }}
      onPointerDown={({ pointerType, timeStamp }) => {
        isStrayTap.current = pointerType === 'touch' && timeStamp - openedAt.current < DOUBLE_TAP_MS;
      }}
      onPointerCancel={() => {
        isStrayTap.current = false; // it became a scroll
      }}
      onClickCapture={(event) => {
        if (!isStrayTap.current) return;
        isStrayTap.current = false;
        event.preventDefault();
        event.stopPropagation();
      }}
    >
      <div className={css.head}>
        <h2 className={css.title} id={titleId}>
          {title}
        </h2>
        {subtitle && <p className={css.subtitle}>{subtitle}</p>}
      </div>
      {children && <div className={css.body}>{children}</div>}
      {actions && (
        <div className={css.actions}>
          <ButtonRow>{actions}</ButtonRow>
        </div>
      )}
    </dialog>
  );
}
