import type { Frame } from '@/model/relationships/groupGeometry';
import type { drawPart } from './drawSvg';

export interface Piece {
  part: Frame;
  /** Pixels for each of the picture's own. */
  scale: number;
  background?: string;
  type?: 'image/png' | 'image/jpeg';
  /** Cuts what is drawn into so many files, from left to right. A large picture takes its time with every drawing. */
  count?: number;
}

export type Answer = { files: Uint8Array<ArrayBuffer>[] } | { error: string };

/**
 * Runs in the frame: draws what it is asked for and answers with bytes, since a blob would end with the frame. Its
 * text may be sent there, so it uses nothing from outside its own body.
 */
export function answerRequests(draw: typeof drawPart): void {
  // `toBlob` waits for an idle moment first: up to a second for each file. `fetch` may be forbidden to read addresses.
  const toBytes = (canvas: HTMLCanvasElement, type?: string) => {
    const address = canvas.toDataURL(type, 0.9);
    if (!address.startsWith('data:image/')) throw new Error('canvas.toDataURL 실패');
    const content = atob(address.slice(address.indexOf(',') + 1));
    const bytes = new Uint8Array(content.length);
    for (let i = 0; i < content.length; i += 1) bytes[i] = content.charCodeAt(i);
    return bytes;
  };

  window.onmessage = ({ ports: [port, pulse] }) => {
    const image = new Image();
    const address: string[] = [];
    let isReady: Promise<void> | undefined;
    const load = () => {
      image.src = address.splice(0).join('');
      return image.decode();
    };
    port.onmessage = async ({ data }: MessageEvent<string | Piece>) => {
      if (typeof data === 'string') {
        address.push(data);
        return;
      }
      const { part, scale, background, type, count = 1 } = data;
      try {
        isReady ??= load();
        await isReady;
        const canvas = draw(image, part, scale, background);
        const width = Math.round((part.width * scale) / count);
        const files: Uint8Array[] = [];
        for (let i = 0; i < count; i += 1) {
          const piece = { x: i * width, y: 0, width, height: canvas.height };
          files.push(toBytes(count > 1 ? draw(canvas, piece, 1) : canvas, type));
        }
        port.postMessage({ files });
      } catch (error) {
        port.postMessage({ error: String(error) });
      }
    };

    // A thread of its own tells that the process lives, however busy this one is. Where the server forbids that thread,
    // nobody does, and silence means nothing.
    pulse.postMessage(Number.NEGATIVE_INFINITY);
    const beat = 'onmessage = ({ ports: [pulse] }) => setInterval(() => pulse.postMessage(0), 1000)';
    new Worker(URL.createObjectURL(new Blob([beat]))).postMessage(0, [pulse]);
  };
}
