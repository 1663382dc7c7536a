import { breathe, giveWay } from '@/core/support/breathe';
import { getEditionConfig } from '@/core/support/edition';
import type { Size } from '@/model/records/nodes';
import { type Answer, answerRequests, type Piece } from './answerRequests';
import { drawPart } from './drawSvg';
import frameScript from './frameScript?worker&url';

/** A picture before it is drawn: its address, in pieces, since that of a large one is very long. */
export interface Picture extends Size {
  address: string[];
}

const LONGEST_SILENCE_S = 20;

/** A server may allow only scripts in files. The desktop's host and the development server give a frame none. */
const SCRIPT =
  getEditionConfig().isStandalone || import.meta.env.DEV
    ? `<script>(${answerRequests})(${drawPart})</script>`
    : `<script src="${frameScript}"></script>`;

export interface Drawing extends Size {
  /** Draws a part of the picture as image files. One at a time. */
  draw(piece: Piece): Promise<Uint8Array<ArrayBuffer>[]>;
  close(): void;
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
  frame.srcdoc = SCRIPT;

  const { port1: port, port2 } = new MessageChannel();
  const { port1: pulse, port2: farPulse } = new MessageChannel();
  let silence = 0;
  pulse.onmessage = ({ data }) => {
    silence = data;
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
