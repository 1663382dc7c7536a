import { useIsPresent } from 'motion/react';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { isPageCovered, LAYERS, layerAbove, registerSurface } from './layers';
import { useIsInUse } from './useIsInUse';
import { useOutsidePress } from './useOutsidePress';
import { useReturnedFocus } from './useReturnedFocus';

/**
 * The place of a panel among the others: in front when it opens, when it is raised, and when `calls` changes. It has
 * the keyboard then, until the user turns to something else. While it closes it gives the keyboard back.
 */
export function useInFront(calls: number | undefined) {
  const panel = useRef<HTMLDivElement>(null);
  const [surface, setSurface] = useState(() => ({ layer: layerAbove(LAYERS.floatingPanel) }));
  const raise = () => {
    const layer = layerAbove(LAYERS.floatingPanel, surface);
    if (layer > surface.layer) setSurface({ layer });
  };
  const [answered, setAnswered] = useState(calls);
  if (answered !== calls) {
    setAnswered(calls);
    raise();
  }
  useLayoutEffect(() => registerSurface(surface), [surface]);

  const opener = useReturnedFocus(useIsPresent(), panel);
  // Who has turned to the diagram since goes on there.
  useOutsidePress([panel], () => {
    opener.current = null;
  });
  const isInUse = useIsInUse(panel);
  // biome-ignore lint/correctness/useExhaustiveDependencies: whoever asks for the panel means to work in it
  useEffect(() => panel.current?.focus({ preventScroll: true }), [calls]);
  useEffect(() => {
    const holdLostKey = (event: KeyboardEvent) => {
      if (event.target !== document.body || !isInUse.current || isPageCovered()) return;
      event.stopPropagation();
      panel.current?.focus({ preventScroll: true });
      // The panel gets the key that was meant for it.
      if (!panel.current?.dispatchEvent(new KeyboardEvent(event.type, event))) event.preventDefault();
    };
    window.addEventListener('keydown', holdLostKey, true);
    return () => window.removeEventListener('keydown', holdLostKey, true);
  }, [isInUse]);

  return { panel, layer: surface.layer, raise };
}
