import {
  type KeyboardEvent,
  type SyntheticEvent,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import ReactModal from 'react-modal';
import { classNames } from './classNames';
import { LAYERS, layerAbove, registerSurface } from './layers';
import { nameByHeading } from './nameByHeading';
import { isInTextField } from './textFields';
import { isEcho } from './useFieldKeys';
import { useReturnedFocus } from './useReturnedFocus';

/** What screens may hand to any surface that covers the page. */
export interface ModalProps
  extends Omit<ReactModal.Props, 'className' | 'overlayClassName' | 'onRequestClose'> {
  className?: string;
  overlayClassName?: string;
  /** Escape, or a press on the backdrop. */
  onRequestClose?(event: SyntheticEvent | Event): void;
}

interface Props extends ModalProps {
  /** "dialog" or "drawer": every part's class name begins with it. */
  kind: string;
  closeTimeoutMS: number;
}

/** The class names of one part for its states, in the form the modal layer wants. */
function stateClasses(base: string, added?: string) {
  return {
    base: classNames(base, added),
    afterOpen: `${base}-after-open`,
    beforeClose: `${base}-before-close`,
  };
}

/** Keeps an event from whoever draws the surface: to him it would look like one of his own. */
const keep =
  <Event extends SyntheticEvent>(handle?: (event: Event) => void) =>
  (event: Event) => {
    event.stopPropagation();
    handle?.(event);
  };

/** Keeps from a surface the Enter by which it was opened; in a long text it makes lines, held down or not. */
const isOldEnter = (event: globalThis.KeyboardEvent, openedAt: number) =>
  event.key === 'Enter' &&
  !(event.target as Element).closest('textarea, [contenteditable="true"]') &&
  (event.repeat || event.timeStamp < openedAt || isEcho(event));

/** Presses the button that answers the question, unless the key has a meaning where it was pressed. */
function pressDefault(event: KeyboardEvent<HTMLElement>): void {
  const { currentTarget: surface, defaultPrevented, nativeEvent } = event;
  const target = event.target as Element;
  const button = surface.querySelector<HTMLElement>('[data-default]');
  if (!button || defaultPrevented || !surface.contains(target)) return;
  if (isInTextField(nativeEvent) || target.closest('button, a')) return;
  event.preventDefault();
  button.click();
}

/**
 * A surface over the page, with its backdrop. It is on the page only while open or closing. A new one lies
 * above all that are open already, so whoever opens it need not know what it is opened from.
 */
export function ModalSurface({ isOpen, ...rest }: Props) {
  const [isClosing, setIsClosing] = useState(false);
  if (isOpen && !isClosing) setIsClosing(true);
  if (!isOpen && !isClosing) return null;
  return <OpenSurface {...rest} isOpen={isOpen} onGone={() => setIsClosing(false)} />;
}

function OpenSurface({
  kind,
  isOpen,
  onGone,
  className,
  overlayClassName,
  portalClassName,
  bodyOpenClassName,
  style,
  contentRef,
  shouldCloseOnEsc = true,
  onRequestClose,
  onAfterClose,
  ...rest
}: Props & { onGone: () => void }) {
  const surface = useRef<HTMLElement>(null);
  const openedAt = useRef(0);
  const isUrgent = overlayClassName?.includes('dialog-overlay-high-priority');
  const ownLayer = Number(style?.overlay?.zIndex) || undefined;
  const [layer, setLayer] = useState<number>();
  const closeByKey = useEffectEvent((event: SyntheticEvent | Event) => {
    if (shouldCloseOnEsc) onRequestClose?.(event);
  });

  useReturnedFocus(isOpen, surface);
  useLayoutEffect(() => {
    if (!isOpen) return;
    openedAt.current = performance.now();
    const next = ownLayer ?? layerAbove(isUrgent ? LAYERS.highPriorityDialog : LAYERS.dialog);
    setLayer(next);
    return registerSurface({
      layer: next,
      modal: { onEscape: (event) => closeByKey(event), focus: () => surface.current?.focus() },
    });
  }, [isOpen, ownLayer, isUrgent]);

  function handleKeyDown(event: KeyboardEvent<HTMLElement>) {
    if (event.key === 'Enter') pressDefault(event);
    // The Escape that gives up a syllable in the making is not meant for the surface.
    if (event.key !== 'Escape' || event.nativeEvent.isComposing) return;
    event.stopPropagation();
    if (shouldCloseOnEsc) onRequestClose?.(event);
  }

  /** Moves the focus into the surface, unless a field inside has already taken it. */
  function receive(element: HTMLDivElement | null) {
    surface.current = element;
    contentRef?.(element as HTMLDivElement);
    if (!element) return;
    if (!element.contains(document.activeElement)) element.focus({ preventScroll: true });
    // A syllable on its way would still go to the caret in the field behind, and take the keyboard there.
    if (!element.contains(getSelection()?.anchorNode ?? null)) getSelection()?.removeAllRanges();
    nameByHeading(element);
  }

  return (
    <ReactModal
      ariaHideApp={false}
      {...rest}
      // Opened only once it is mounted: the modal layer counts a surface that mounts open twice in strict mode.
      isOpen={isOpen && layer !== undefined}
      className={stateClasses(kind, className)}
      overlayClassName={stateClasses(`${kind}-overlay`, overlayClassName)}
      portalClassName={classNames(`${kind}-portal`, portalClassName)}
      bodyOpenClassName={classNames(`${kind}-open`, bodyOpenClassName)}
      style={{ content: style?.content, overlay: { zIndex: layer, ...style?.overlay } }}
      contentRef={receive}
      shouldFocusAfterRender={false}
      shouldCloseOnEsc={false}
      onRequestClose={onRequestClose}
      onAfterClose={() => {
        onAfterClose?.();
        onGone();
      }}
      overlayElement={(props, content) => (
        // biome-ignore lint/a11y/noStaticElementInteractions: keys bubble up to here from the surface
        <div
          {...props}
          onClick={keep(props.onClick)}
          onDoubleClick={keep()}
          onMouseDown={keep(props.onMouseDown)}
          onPointerDown={keep()}
          onKeyDownCapture={(event) => {
            if (!isOldEnter(event.nativeEvent, openedAt.current)) return;
            event.preventDefault();
            event.stopPropagation();
          }}
          onKeyDown={handleKeyDown}
        >
          {content}
        </div>
      )}
    />
  );
}
