import type { Node } from '@xyflow/react';
import { type RootState, store } from '@/core/state/store';
import { breathe } from '@/core/support/breathe';
import { xmlText } from '@/core/support/xmlText';
import { captureElement } from '@/exchange/picture/domToSvg';
import type { Picture } from '@/exchange/picture/drawBeside';
import { inAddress, SVG_ADDRESS } from '@/exchange/picture/drawSvg';
import { openStage } from './PictureStage';
import { type PictureRange, planPicture, viewNow } from './planPicture';

/** What is put on the page in one go; the page draws and answers between them. */
const BOXES_AT_ONCE = 20;
const LINES_AT_ONCE = 150;

export interface TakeOptions {
  signal?: AbortSignal;
  /** Reading the page's fonts holds it up for a moment; without them the texts are in those of the system. */
  hasFonts?: boolean;
  /** Hears how many of all boxes and lines are done. */
  onProgress?: (done: number, count: number) => void;
}

/** The models as they are now, in the light, with nothing in focus or under the pointer. */
const inPeace = ({ theme, base, ...state }: RootState): RootState => ({
  ...state,
  theme: { ...theme, mode: 'light' },
  base: { ...base, common: { ...base.common, focusInfo: { focusArea: 'model' }, hoveredEdgeId: null } },
});

function* portions<Item>(list: Item[], size: number): Generator<Item[]> {
  for (let start = 0; start < list.length; start += size) yield list.slice(start, start + size);
}

/** In the frame of the picture, where the content of a layer belongs. */
const SLOT = /<!--slot(\d+)-->/;

/** Keeps as text what stands in the layers of the canvas, one after the other. */
class LayerTexts {
  private readonly texts: string[][] = [];
  private readonly serializer = new XMLSerializer();

  add(canvas: HTMLElement): void {
    for (const [i, layer] of Array.from(canvas.children).entries()) {
      const text = Array.from(layer.children, (child) => this.serializer.serializeToString(child)).join('');
      this.texts[i] ??= [];
      if (text) this.texts[i].push(inAddress(xmlText(text)));
    }
  }

  /** The layers themselves, with slots for what they hold. */
  emptyCopy(canvas: HTMLElement): HTMLElement {
    const copy = canvas.cloneNode(false) as HTMLElement;
    for (const [i, layer] of Array.from(canvas.children).entries()) {
      const empty = layer.cloneNode(false) as Element;
      empty.append(document.createComment(`slot${i}`));
      copy.append(empty);
    }
    return copy;
  }

  address(svg: string): string[] {
    // Every second piece is the number of a slot.
    const pieces = svg
      .split(SLOT)
      .flatMap((piece, i) => (i % 2 ? this.texts[Number(piece)] : inAddress(piece)));
    return [SVG_ADDRESS, ...pieces];
  }
}

/**
 * Takes a picture of the model on show, as it looks in the light when nothing is selected; nothing when there is
 * nothing to take. The canvas of the user stays as it is. Throws once `signal` calls it off.
 */
export async function takePicture(
  range: PictureRange,
  { signal, hasFonts = true, onProgress = () => {} }: TakeOptions = {},
): Promise<Picture | undefined> {
  const state = inPeace(store.getState());
  const now = viewNow();
  const fittedWidths = new Map(now.fittedWidths);
  const view = { ...now, fittedWidths };
  const canvas = document.querySelector<HTMLElement>('.diagram-canvas .react-flow__viewport');
  const plan = planPicture(state, range, view);
  if (!canvas || !plan) return undefined;
  const count = plan.shown.length + plan.lines.length;
  const texts = new LayerTexts();
  const stage = openStage(state);
  try {
    let done = 0;
    const tell = async (more: unknown[]) => {
      done += more.length;
      onProgress(done, count);
      await breathe(signal);
    };
    for (const nodes of portions(plan.shown, BOXES_AT_ONCE)) {
      const layers = await stage.show({ nodes });
      texts.add(layers);
      stage.measure(() => measureFitted(nodes, layers, fittedWidths));
      await tell(nodes);
    }
    // Boxes as wide as their text are measured only now, and their lines end at them.
    const { nodes, lines, place } = planPicture(state, range, view) ?? plan;
    const hidden = nodes.map((node) => ({ ...node, hidden: true }));
    for (const some of portions(lines, LINES_AT_ONCE)) {
      texts.add(await stage.show({ nodes: hidden, edges: some.map(({ edge }) => edge) }));
      await tell(some);
    }
    const layers = await stage.show({ nodes: hidden, hasDrawings: true });
    texts.add(layers);
    const { width, height, x, y, zoom } = place;
    const transform = `translate(${x}px, ${y}px) scale(${zoom})`;
    const frame = { width, height, transform };
    const svg = await captureElement(canvas, frame, texts.emptyCopy(layers)).toSvg(hasFonts);
    signal?.throwIfAborted();
    return { width, height, address: texts.address(svg) };
  } finally {
    stage.close();
  }
}

function measureFitted(nodes: Node[], canvas: HTMLElement, widths: Map<string, number>): void {
  const fitted = new Set(nodes.filter((node) => node.width === undefined).map((node) => node.id));
  if (fitted.size === 0) return;
  for (const box of canvas.querySelectorAll<HTMLElement>('.react-flow__node')) {
    const { id = '' } = box.dataset;
    if (fitted.has(id)) widths.set(id, box.offsetWidth);
  }
}
