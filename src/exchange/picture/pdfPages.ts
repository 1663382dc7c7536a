import type { Size } from '@/model/records/nodes';
import type { Frame } from '@/model/relationships/groupGeometry';

export type Orientation = 'landscape' | 'portrait';

/** In millimetres. */
const A4 = { short: 210, long: 297 };
/** The pixels of a picture that fill such a page at 100 %. */
const A4_PIXELS = { short: 794, long: 1123 };
const MARGIN_MM = 10;
/** The heading stands above the picture. */
const SHIFT_MM = 5;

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

/** The place in the middle of a page that a picture fills without changing its shape. */
function centre(picture: Size, orientation: Orientation, marginAbove = MARGIN_MM): Frame {
  const page = pageSize(orientation);
  const room = { width: page.width - 2 * MARGIN_MM, height: page.height - 2 * marginAbove };
  const scale = Math.min(room.width / picture.width, room.height / picture.height);
  const [width, height] = [picture.width * scale, picture.height * scale];
  return { x: (page.width - width) / 2, y: (page.height - height) / 2, width, height };
}

/** Where the whole picture stands on one page. */
export function fitOnPage(picture: Size, orientation: Orientation): Frame {
  const place = centre(picture, orientation);
  return { ...place, y: place.y + SHIFT_MM };
}

/** Where a tile stands on its page: it is full up to its edges, so it ends above the footer. */
export const tileOnPage = (orientation: Orientation): Frame =>
  centre(turned(A4_PIXELS, orientation), orientation, MARGIN_MM + SHIFT_MM);
