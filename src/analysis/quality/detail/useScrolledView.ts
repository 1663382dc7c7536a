/*
 * Tells which part of a scrolling element is visible and which equally large members fall into
 * such a stretch, so that a long list need not be drawn whole. The element is held as state, so
 * attaching another one runs the effect again and moves the listeners.
 */
import { useLayoutEffect, useState } from 'react';

const NOTHING = { top: 0, left: 0, width: 0, height: 0 };

/** What of its content a scrolling element shows. */
export function useScrolledView() {
  const [element, setElement] = useState<HTMLElement | null>(null);
  const [view, setView] = useState(NOTHING);
  useLayoutEffect(() => {
    if (!element) return;
    const look = () =>
      setView({
        top: element.scrollTop,
        left: element.scrollLeft,
        width: element.clientWidth,
        height: element.clientHeight,
      });
    look();
    const sizes = new ResizeObserver(look);
    sizes.observe(element);
    element.addEventListener('scroll', look, { passive: true });
    return () => {
      sizes.disconnect();
      element.removeEventListener('scroll', look);
    };
  }, [element]);
  return { scroller: setElement, view };
}

/** The places of equally large members that reach into a stretch, and some around them. */
export function placesWithin(start: number, length: number, size: number, count: number, extra: number) {
  // With start 95, length 100, size 20 and 2 extra, places 2 to 11 come back if there are that
  // many.
  const first = Math.max(0, Math.floor(start / size) - extra);
  const end = Math.min(count, Math.ceil((start + length) / size) + extra);
  return Array.from({ length: Math.max(0, end - first) }, (_, i) => first + i);
}
