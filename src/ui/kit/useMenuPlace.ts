import { type CSSProperties, type RefObject, useEffect, useLayoutEffect, useState } from 'react';
import { type MenuPlace, type Placement, placeMenu } from './placeMenu';

const USUAL_WIDTH = 200;

/** Follows the toggle: looked up at every drawing and whenever the window changes or scrolls. */
export function useMenuPlace(
  list: RefObject<HTMLElement | null>,
  toggle: RefObject<HTMLElement | null>,
  placement: Placement,
  styleWidth?: CSSProperties['width'],
  gap = 0,
): MenuPlace | undefined {
  const [place, setPlace] = useState<MenuPlace>();

  const update = () => {
    if (!list.current || !toggle.current) return;
    // Offset sizes are those of the menu at rest; its opening turn does not count.
    const menu = { width: list.current.offsetWidth, height: list.current.scrollHeight };
    const page = { width: window.innerWidth, height: window.innerHeight };
    const alignedWidth = Number.parseInt(String(styleWidth), 10) || USUAL_WIDTH;
    const { left, right, top, bottom } = toggle.current.getBoundingClientRect();
    const beside = { left, right, top: top - gap, bottom: bottom + gap };
    const next = placeMenu(placement, beside, menu, page, alignedWidth);
    setPlace((last) => (JSON.stringify(last) === JSON.stringify(next) ? last : next));
  };

  useLayoutEffect(update);
  useEffect(() => {
    window.addEventListener('resize', update);
    window.addEventListener('scroll', update, true);
    return () => {
      window.removeEventListener('resize', update);
      window.removeEventListener('scroll', update, true);
    };
  });
  return place;
}
