import type { Size } from '@/model/records/nodes';
import type { Frame } from '@/model/relationships/groupGeometry';

/** A browser's canvas holds no more than this; beyond, it answers with an empty picture and no error. */
const MAX_SIDE = 16_384;
const MAX_PIXELS = MAX_SIDE * MAX_SIDE;

/** The greatest scale up to `wanted` at which a picture of this size can still be drawn. */
export const drawableScale = ({ width, height }: Size, wanted: number, maxPixels = MAX_PIXELS): number =>
  Math.min(wanted, MAX_SIDE / width, MAX_SIDE / height, Math.sqrt(maxPixels / (width * height)));

/** What an address would lose or misread. To encode all of a long picture takes seconds. */
const NO_ADDRESS = /[%#\t\n\r]/g;

/** An SVG that can be drawn; an address of any other kind would make the canvas refuse its content. */
export async function loadSvg(svg: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = `data:image/svg+xml;charset=utf-8,${svg.replace(NO_ADDRESS, encodeURIComponent)}`;
  await image.decode();
  return image;
}

/** Draws the `part` of a picture as sharp as `scale` asks for; what lies beyond its edge stays empty. */
export function drawPart(
  image: CanvasImageSource,
  part: Frame,
  scale: number,
  background = 'transparent',
): HTMLCanvasElement {
  const canvas = document.createElement('canvas');
  canvas.width = Math.ceil(part.width * scale);
  canvas.height = Math.ceil(part.height * scale);
  const context = canvas.getContext('2d');
  if (!context) throw new Error('canvas.getContext 실패');
  context.fillStyle = background;
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.setTransform(scale, 0, 0, scale, -part.x * scale, -part.y * scale);
  context.drawImage(image, 0, 0);
  return canvas;
}

/**
 * Cuts a picture into equal tiles, row by row. A large one takes its time however little of it is drawn, so the
 * tiles come from strips as long as a canvas can be.
 */
export function* drawTiles(
  image: HTMLImageElement,
  { tile, columns, rows }: { tile: Size; columns: number; rows: number },
  scale: number,
): Generator<HTMLCanvasElement> {
  const width = Math.round(tile.width * scale);
  const height = Math.round(tile.height * scale);
  const inStrip = Math.max(1, Math.floor(MAX_SIDE / width));
  for (let row = 0; row < rows; row += 1) {
    for (let column = 0; column < columns; column += inStrip) {
      const count = Math.min(inStrip, columns - column);
      const part = {
        x: column * tile.width,
        y: row * tile.height,
        width: count * tile.width,
        height: tile.height,
      };
      const strip = drawPart(image, part, scale, '#FFFFFF');
      for (let i = 0; i < count; i += 1)
        yield drawPart(strip, { x: i * width, y: 0, width, height }, 1, '#FFFFFF');
    }
  }
}

export async function toBlob(canvas: HTMLCanvasElement, type = 'image/png', quality?: number): Promise<Blob> {
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, quality));
  if (!blob) throw new Error('canvas.toBlob 실패');
  return blob;
}

/** Draws an SVG of this size as a PNG, `scale` pixels for each of its own, or as many as can be drawn. */
export async function svgToPng(svg: string, { width, height }: Size, scale = 1): Promise<Blob> {
  const drawn = drawableScale({ width, height }, scale);
  return toBlob(drawPart(await loadSvg(svg), { x: 0, y: 0, width, height }, drawn));
}
