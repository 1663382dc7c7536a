import type { Drawing } from './drawBeside';
import { drawableScale, MAX_SIDE } from './drawSvg';
import { type PageGrid, pageGrid } from './pdfPages';
import type { PdfOptions } from './writePdf';

/** Pixels for each of the picture's own, as far as it stays small enough. */
const SCALE = 2;
/** Browsers show a PNG of 20 million in a document as coloured stripes; a JPEG may have more. */
const MAX_PNG_PIXELS = 19_000_000;
const MAX_JPEG_PIXELS = 64_000_000;

/** Draws the pages of a document, one or many. `onPage` hears how many are done. */
export async function drawPages(
  picture: Drawing,
  { isSplit, orientation, magnification }: PdfOptions,
  onPage: (done: number, count: number) => void = () => {},
): Promise<Blob[]> {
  const { width, height } = picture;
  if (isSplit) {
    const grid = pageGrid(picture, orientation, magnification);
    const pages: Blob[] = [];
    for await (const tile of drawTiles(picture, grid, SCALE * magnification)) {
      pages.push(new Blob([tile], { type: 'image/jpeg' }));
      onPage(pages.length, grid.columns * grid.rows);
    }
    return pages;
  }
  const isSmall = width * height * SCALE ** 2 <= MAX_PNG_PIXELS;
  const type = isSmall ? 'image/png' : 'image/jpeg';
  const scale = drawableScale(picture, SCALE, MAX_JPEG_PIXELS);
  const files = await picture.draw({
    part: { x: 0, y: 0, width, height },
    scale,
    background: '#FFFFFF',
    type,
  });
  return [new Blob(files, { type })];
}

/**
 * Cuts a picture into equal tiles, row by row. A large one takes its time however little of it is drawn, so the
 * tiles come from strips as long as a canvas can be.
 */
async function* drawTiles(picture: Drawing, { tile, columns, rows }: PageGrid, scale: number) {
  const inStrip = Math.max(1, Math.floor(MAX_SIDE / (tile.width * scale)));
  for (let row = 0; row < rows; row += 1) {
    for (let column = 0; column < columns; column += inStrip) {
      const count = Math.min(inStrip, columns - column);
      const part = {
        x: column * tile.width,
        y: row * tile.height,
        width: count * tile.width,
        height: tile.height,
      };
      yield* await picture.draw({ part, scale, count, background: '#FFFFFF', type: 'image/jpeg' });
    }
  }
}
