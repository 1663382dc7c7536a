import type { Size } from '@/model/records/nodes';
import type { Frame } from '@/model/relationships/groupGeometry';

export type Orientation = 'landscape' | 'portrait';

/** In millimetres. */
const A4 = { short: 210, long: 297 };
/** The pixels of a picture that fill such a page at 100 %. */
const A4_PIXELS = { short: 794, long: 1123 };
export const MARGIN_MM = 10;
const SHIFT_MM = 5;
/** What heading and footer take at the upper and lower edge. */
const EDGE_MM = MARGIN_MM + SHIFT_MM;

const turned = ({ short, long }: typeof A4, orientation: Orientation): Size =>
  orientation === 'landscape' ? { width: long, height: short } : { width: short, height: long };

export const pageSize = (orientation: Orientation): Size => turned(A4, orientation);

/** How the picture is cut: the part that one page takes, and how many of them lie side by side and below. */
export interface PageGrid {
  tile: Size;
  columns: number;
  rows: number;
}

export function pageGrid(picture: Size, orientation: Orientation, magnification: number): PageGrid {
  const { width, height } = turned(A4_PIXELS, orientation);
  const tile = { width: width / magnification, height: height / magnification };
  return {
    tile,
    columns: Math.ceil(picture.width / tile.width),
    rows: Math.ceil(picture.height / tile.height),
  };
}

/** The place in the middle of a page that a picture fills without changing its shape, clear of heading and footer. */
function centre(picture: Size, orientation: Orientation): Frame {
  const page = pageSize(orientation);
  const room = { width: page.width - 2 * MARGIN_MM, height: page.height - 2 * EDGE_MM };
  const scale = Math.min(room.width / picture.width, room.height / picture.height);
  const [width, height] = [picture.width * scale, picture.height * scale];
  return { x: (page.width - width) / 2, y: (page.height - height) / 2, width, height };
}

/** Where the whole picture stands on one page: a little lower than the middle, as far as the footer lets it. */
export function fitOnPage(picture: Size, orientation: Orientation): Frame {
  const place = centre(picture, orientation);
  const lowest = pageSize(orientation).height - EDGE_MM - place.height;
  return { ...place, y: Math.min(place.y + SHIFT_MM, lowest) };
}

/** Where a tile stands on its page. */
export const tileOnPage = (orientation: Orientation): Frame =>
  centre(turned(A4_PIXELS, orientation), orientation);
