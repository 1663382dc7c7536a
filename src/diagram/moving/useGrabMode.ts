import type { ReactFlowInstance } from '@xyflow/react';
import { type RefObject, useEffect, useRef, useState } from 'react';
import { isPageCovered } from '@/ui/kit';
import { commitDrafts, shiftNodes } from './drafts';

const DOUBLE_PRESS_MS = 300;
/** After such a rest the next movement may take hold of something else. */
const REST_MS = 150;

/** On with Alt pressed twice, off with Alt or Escape. */
function useIsGrabMode(): boolean {
  const [isOn, setOn] = useState(false);
  useEffect(() => {
    let lastPress = 0;
    let isGrabbing = false;
    const switchTo = (next: boolean) => {
      isGrabbing = next;
      lastPress = 0;
      setOn(next);
    };
    const follow = (event: KeyboardEvent) => {
      if (event.key === 'Escape' && isGrabbing) switchTo(false);
      if (event.key !== 'Alt' || isPageCovered()) return;
      event.preventDefault();
      if (event.repeat) return;
      if (isGrabbing) switchTo(false);
      else if (event.timeStamp - lastPress < DOUBLE_PRESS_MS) switchTo(true);
      else lastPress = event.timeStamp;
    };
    document.addEventListener('keydown', follow, true);
    return () => document.removeEventListener('keydown', follow, true);
  }, []);
  return isOn;
}

type Target = { kind: 'pane' } | { kind: 'node'; id: string };

const LABELS = {
  pane: { text: 'Canvas Panning', color: '#2563eb' },
  node: { text: 'Entity Moving', color: '#16a34a' },
  overNode: { text: 'Ready (Entity)', color: '#166534' },
  overPane: { text: 'Ready (Canvas)', color: '#9ca3af' },
  overLine: { text: 'Ready', color: '#6b7280' },
};

function labelFor(target: Target | undefined, over: Target | undefined): (typeof LABELS)['pane'] {
  if (target) return LABELS[target.kind];
  if (!over) return LABELS.overLine;
  return over.kind === 'node' ? LABELS.overNode : LABELS.overPane;
}

/** What the pointer is over: a box, the empty canvas, or nothing that can be moved. */
function targetUnder(event: PointerEvent): Target | undefined {
  const element = event.target instanceof Element ? event.target : null;
  const id = element?.closest('.react-flow__node')?.getAttribute('data-id');
  if (id) return { kind: 'node', id };
  // Lines and their names lie within the pane.
  return element?.matches('.react-flow__pane') ? { kind: 'pane' } : undefined;
}

/**
 * Moves the view, or the box under the pointer, without a button held: for long walks through a big diagram.
 * `label` is an element that follows the pointer and says what the next movement does.
 */
export function useGrabMode(
  canvas: ReactFlowInstance,
  host: RefObject<HTMLElement | null>,
  label: RefObject<HTMLElement | null>,
): boolean {
  const isGrabMode = useIsGrabMode();
  const target = useRef<Target>(undefined);

  useEffect(() => {
    const element = host.current;
    if (!isGrabMode || !element) return;
    let rest: ReturnType<typeof setTimeout> | undefined;
    let frame = 0;
    const pan = { x: 0, y: 0 };
    let over: Target | undefined;
    const tell = () => {
      if (!label.current) return;
      const { text, color } = labelFor(target.current, over);
      label.current.textContent = text;
      label.current.style.color = color;
    };
    const letGo = () => {
      target.current = undefined;
      commitDrafts();
      tell();
    };

    const move = (event: PointerEvent) => {
      over = targetUnder(event);
      tell();
      // The movement that takes hold of something has led to it, and moves nothing yet.
      const isHeld = target.current !== undefined;
      target.current ??= over;
      clearTimeout(rest);
      rest = setTimeout(letGo, REST_MS);
      if (label.current) {
        const box = element.getBoundingClientRect();
        label.current.style.translate = `${event.clientX - box.left + 16}px ${event.clientY - box.top + 16}px`;
      }
      if (!isHeld) return;
      if (target.current?.kind === 'node') {
        const zoom = canvas.getZoom();
        shiftNodes(new Set([target.current.id]), event.movementX / zoom, event.movementY / zoom);
      } else if (target.current) {
        pan.x += event.movementX;
        pan.y += event.movementY;
        frame ||= requestAnimationFrame(() => {
          frame = 0;
          const { x, y, zoom } = canvas.getViewport();
          void canvas.setViewport({ x: x + pan.x, y: y + pan.y, zoom });
          pan.x = 0;
          pan.y = 0;
        });
      }
    };
    element.addEventListener('pointermove', move);
    return () => {
      element.removeEventListener('pointermove', move);
      clearTimeout(rest);
      cancelAnimationFrame(frame);
      letGo();
    };
  }, [isGrabMode, canvas, host, label]);

  return isGrabMode;
}
