import {
  arrow,
  autoUpdate,
  flip,
  hide,
  offset,
  type Placement,
  shift,
  useFloating,
} from '@floating-ui/react-dom';
import { type ReactNode, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { classNames } from './classNames';
import { LAYERS, layerAbove } from './layers';

const GAP_PX = 7;

export interface TooltipProps {
  title?: ReactNode;
  placement?: Placement;
  /** Open from the start, whatever the pointer does. */
  isOpen?: boolean;
  wrapperClass?: string;
  children: ReactNode;
}

/** Lets the hint stand for the name of an element that shows only an icon. */
function useNameFromHint(wrapper: HTMLElement | null, title: ReactNode) {
  useEffect(() => {
    const element = wrapper?.firstElementChild;
    if (!element || typeof title !== 'string') return;
    if (element.textContent || element.hasAttribute('aria-label') || element.hasAttribute('title')) return;
    element.setAttribute('aria-label', title);
    return () => element.removeAttribute('aria-label');
  }, [wrapper, title]);
}

export function Tooltip({ title, placement, isOpen = false, wrapperClass, children }: TooltipProps) {
  const [isWanted, setIsWanted] = useState(false);
  const [wrapper, setWrapper] = useState<HTMLElement | null>(null);
  useNameFromHint(wrapper, title);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the wrapper only listens for the element inside
    <span
      ref={setWrapper}
      className={classNames('tooltip-wrapper', wrapperClass)}
      onMouseEnter={() => setIsWanted(true)}
      onMouseLeave={() => setIsWanted(false)}
      // Tab brought the focus here. A focus that merely returns from a dialog asks for no hint.
      onKeyUp={({ key }) => key === 'Tab' && setIsWanted(true)}
      onBlur={() => setIsWanted(false)}
    >
      {children}
      {title && wrapper && (isOpen || isWanted) && (
        <Hint anchor={wrapper} placement={placement}>
          {title}
        </Hint>
      )}
    </span>
  );
}

interface HintProps {
  anchor: HTMLElement;
  placement?: Placement;
  children: ReactNode;
}

function Hint({ anchor, placement = 'top', children }: HintProps) {
  const [tip, setTip] = useState<HTMLElement | null>(null);
  const [layer] = useState(() => layerAbove(LAYERS.tooltip));
  const {
    refs,
    floatingStyles,
    middlewareData,
    placement: placed,
  } = useFloating({
    placement,
    strategy: 'fixed',
    elements: { reference: anchor },
    whileElementsMounted: autoUpdate,
    middleware: [offset(GAP_PX), flip(), shift({ padding: 4 }), arrow({ element: tip }), hide()],
  });
  const { x, y } = middlewareData.arrow ?? {};
  // An element that is scrolled out of sight takes its hint along.
  const isAway = middlewareData.hide?.referenceHidden;
  const [side] = placed.split('-');

  return createPortal(
    <div
      ref={refs.setFloating}
      role="tooltip"
      className="tooltip"
      style={{ ...floatingStyles, zIndex: layer, visibility: isAway ? 'hidden' : undefined }}
    >
      {children}
      <span ref={setTip} className={`tooltip-arrow tooltip-arrow-${side}`} style={{ left: x, top: y }} />
    </div>,
    document.body,
  );
}
