import { type RefObject, useEffect, useEffectEvent } from 'react';

const PULL_PX = 90;

const isScrolled = (element: Element | null): boolean =>
  element !== null && (element.scrollTop > 0 || isScrolled(element.parentElement));

/** Calls `onPull` when the page around `inside` is dragged down from its top and let go. */
export function usePullToRefresh(inside: RefObject<Element | null>, onPull: () => unknown): void {
  const pull = useEffectEvent(onPull);
  useEffect(() => {
    const page = inside.current?.closest('main');
    const listening = new AbortController();
    const options = { passive: true, signal: listening.signal };
    let start: Touch | undefined;

    const begin = ({ touches, target }: TouchEvent) => {
      const touched = target as Element;
      start = touches.length > 1 || isScrolled(touched) || touched.closest('dialog') ? undefined : touches[0];
    };
    const end = ({ changedTouches: [last] }: TouchEvent) => {
      if (!start || !last) return;
      const down = last.clientY - start.clientY;
      if (down > PULL_PX && down > 2 * Math.abs(last.clientX - start.clientX)) pull();
    };
    page?.addEventListener('touchstart', begin, options);
    page?.addEventListener('touchend', end, options);
    return () => listening.abort();
  }, [inside]);
}
