import type { PLACEMENT } from './kitConstants';

export type Placement = (typeof PLACEMENT)[keyof typeof PLACEMENT];

const EDGE_GAP = 10;

interface Box {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

interface Size {
  width: number;
  height: number;
}

/** Where a menu is fixed in the window; `maxHeight` is the room it has there. */
export interface MenuPlace {
  left: number;
  top?: number;
  bottom?: number;
  maxHeight: number;
}

/**
 * The place of an open menu beside its toggle. It is aligned as if `alignedWidth` wide and then kept
 * inside the window with its real size; a menu too high for its side opens on the other one when
 * that has more room.
 */
export function placeMenu(
  placement: Placement,
  toggle: Box,
  menu: Size,
  page: Size,
  alignedWidth = menu.width,
): MenuPlace {
  const wanted = alignedLeft(placement, toggle, menu.width, alignedWidth);
  const limit = placement.includes('end') ? page.width - EDGE_GAP : page.width;
  const left = wanted + menu.width > limit ? page.width - menu.width - EDGE_GAP : wanted;
  return { left: Math.max(EDGE_GAP, left), ...verticalPlace(placement, toggle, menu, page) };
}

function alignedLeft(placement: Placement, toggle: Box, width: number, alignedWidth: number): number {
  if (placement.endsWith('center')) return (toggle.left + toggle.right - width) / 2;
  return placement.includes('end') ? toggle.right - alignedWidth : toggle.left;
}

function verticalPlace(placement: Placement, toggle: Box, menu: Size, page: Size): Omit<MenuPlace, 'left'> {
  const isBeside = placement.startsWith('middle');
  const top = isBeside ? toggle.top : toggle.bottom;
  const end = isBeside ? toggle.bottom : toggle.top;
  const below = { top, maxHeight: page.height - top - EDGE_GAP };
  const above = { bottom: page.height - end, maxHeight: end - EDGE_GAP };

  const [wanted, other] = placement.startsWith('top') ? [above, below] : [below, above];
  return menu.height > wanted.maxHeight && other.maxHeight > wanted.maxHeight ? other : wanted;
}
