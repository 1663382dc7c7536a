import type { Size } from '@/model/records/nodes';
import type { Frame } from '@/model/relationships/groupGeometry';

/** A browser's canvas holds no more than this; beyond, it answers with an empty picture and no error. */
export const MAX_SIDE = 16_384;
const MAX_PIXELS = MAX_SIDE * MAX_SIDE;

/** The greatest scale up to `wanted` at which a picture of this size can still be drawn. */
export const drawableScale = ({ width, height }: Size, wanted: number, maxPixels = MAX_PIXELS): number =>
  Math.min(wanted, MAX_SIDE / width, MAX_SIDE / height, Math.sqrt(maxPixels / (width * height)));

/** How the address of a picture begins. With another kind of address, the canvas would not give out its content. */
export const SVG_ADDRESS = 'data:image/svg+xml;charset=utf-8,';

/** What an address would lose or misread. To encode all of a long picture takes seconds. */
const NO_ADDRESS = /[%#\t\n\r]/g;

/** An SVG, or a piece of one, as it stands in an address. */
export const inAddress = (svg: string): string => svg.replace(NO_ADDRESS, encodeURIComponent);

export async function loadPicture(address: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = address;
  await image.decode();
  return image;
}

/**
 * Draws the `part` of a picture as sharp as `scale` asks for; what lies beyond its edge stays empty. Its text is also
 * sent to another process, so it may use nothing from outside its own body.
 */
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

export async function toBlob(canvas: HTMLCanvasElement, type = 'image/png', quality?: number): Promise<Blob> {
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type, quality));
  if (!blob) throw new Error('canvas.toBlob 실패');
  return blob;
}

/** Draws an SVG of this size as a PNG, `scale` pixels for each of its own, or as many as can be drawn. */
export async function svgToPng(svg: string, { width, height }: Size, scale = 1): Promise<Blob> {
  const image = await loadPicture(SVG_ADDRESS + inAddress(svg));
  return toBlob(drawPart(image, { x: 0, y: 0, width, height }, drawableScale({ width, height }, scale)));
}
