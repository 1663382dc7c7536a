import { breathe, giveWay } from '@/core/support/breathe';
import type { Size } from '@/model/records/nodes';
import type { Frame } from '@/model/relationships/groupGeometry';
import { drawPart } from './drawSvg';

/** A picture before it is drawn: its address, in pieces, since that of a large one is very long. */
export interface Picture extends Size {
  address: string[];
}

interface Piece {
  part: Frame;
  /** Pixels for each of the picture's own. */
  scale: number;
  background?: string;
  type?: 'image/png' | 'image/jpeg';
  /** Cuts what is drawn into so many files, from left to right. A large picture takes its time with every drawing. */
  count?: number;
}

const LONGEST_SILENCE_S = 20;

type Answer = { files: Uint8Array<ArrayBuffer>[] } | { error: string };

export interface Drawing extends Size {
  /** Draws a part of the picture as image files. One at a time. */
  draw(piece: Piece): Promise<Uint8Array<ArrayBuffer>[]>;
  close(): void;
}

/**
 * Runs in the frame: draws what it is asked for and answers with bytes, since a blob would end with the frame. Its
 * text is sent there, so it may use nothing from outside its own body.
 */
function answerRequests(draw: typeof drawPart): void {
  // `toBlob` waits for an idle moment first: up to a second for each file.
  const toBytes = async (canvas: HTMLCanvasElement, type?: string) => {
    const address = canvas.toDataURL(type, 0.9);
    if (!address.startsWith('data:image/')) throw new Error('canvas.toDataURL 실패');
    return new Uint8Array(await (await fetch(address)).arrayBuffer());
  };

  window.onmessage = ({ ports: [port, pulse] }) => {
    // A thread of its own tells that the process lives, however busy this one is.
    const beat = 'onmessage = ({ ports: [pulse] }) => setInterval(() => pulse.postMessage(0), 1000)';
    new Worker(URL.createObjectURL(new Blob([beat]))).postMessage(0, [pulse]);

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
          files.push(await toBytes(count > 1 ? draw(canvas, piece, 1) : canvas, type));
        }
        port.postMessage({ files });
      } catch (error) {
        port.postMessage({ error: String(error) });
      }
    };
  };
}

/**
 * Draws a picture in a process of its own: a large one takes it many seconds, in which the page goes on. Whoever opens
 * it closes it; `signal` ends all at once.
 */
export async function openDrawing(
  { address, width, height }: Picture,
  signal?: AbortSignal,
): Promise<Drawing> {
  signal?.throwIfAborted();
  const frame = document.createElement('iframe');
  // Without the page's origin, the frame gets a process of its own.
  frame.setAttribute('sandbox', 'allow-scripts');
  frame.inert = true;
  // Without a place on the page, the frame would lay a picture out twice.
  frame.style.cssText = 'position: fixed; top: 0; left: 0; width: 1px; height: 1px; border: 0; opacity: 0';
  frame.srcdoc = `<script>(${answerRequests})(${drawPart})</script>`;

  const { port1: port, port2 } = new MessageChannel();
  const { port1: pulse, port2: farPulse } = new MessageChannel();
  let silence = 0;
  pulse.onmessage = () => {
    silence = 0;
  };
  let watch = 0;
  const close = () => {
    clearInterval(watch);
    frame.remove();
  };
  const ended = new Promise<never>((_resolve, reject) => {
    signal?.addEventListener('abort', () => {
      close();
      reject(signal.reason);
    });
    // The frame's process may run out of memory, of which the browser tells nothing.
    watch = window.setInterval(() => {
      silence += 1;
      if (silence < LONGEST_SILENCE_S) return;
      close();
      reject(new Error('The process that draws the picture has ended'));
    }, 1000);
  });
  ended.catch(() => {});
  const isLoaded = new Promise((resolve) => {
    frame.onload = resolve;
  });
  document.body.append(frame);
  await Promise.race([isLoaded, ended]);
  frame.contentWindow?.postMessage('', '*', [port2, farPulse]);
  for (const piece of address) {
    port.postMessage(piece);
    await breathe(signal);
  }

  return {
    width,
    height,
    async draw(piece) {
      const answered = new Promise<Answer>((resolve) => {
        port.onmessage = ({ data }) => resolve(data);
      });
      port.postMessage(piece);
      const answer = await Promise.race([answered, ended]);
      if ('error' in answer) throw new Error(answer.error);
      // To receive a large file holds the page up for a moment, and so does whatever comes next.
      await giveWay();
      return answer.files;
    },
    close,
  };
}
