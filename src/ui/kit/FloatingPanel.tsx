import { AnimatePresence, MotionConfig, motion } from 'motion/react';
import {
  type ComponentProps,
  type MouseEvent as ReactMouseEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { classNames } from './classNames';
import { LAYERS, layerAbove, registerSurface } from './layers';
import { nameByHeading } from './nameByHeading';
import { boundPanel, fitPanel, type PanelPosition, type Point, resizePanel, type Size } from './placePanel';

export interface FloatingPanelProps extends Omit<ComponentProps<typeof motion.div>, 'children'> {
  isOpen: boolean;
  /** For the screen's own close button: the panel has none. */
  onClose?: () => void;
  width?: number | string;
  height?: number | string;
  minWidth?: number;
  minHeight?: number;
  resizable?: boolean;
  initialPosition?: PanelPosition;
  contentClassName?: string;
  children?: ReactNode;
}

/** A window above the page, which stays in use. The screen draws the header in its first 56 pixels. */
export function FloatingPanel({ isOpen, onClose: _screens, ...rest }: FloatingPanelProps) {
  return createPortal(
    <MotionConfig reducedMotion="user" transition={{ duration: 0.15 }}>
      <AnimatePresence>{isOpen && <OpenPanel {...rest} />}</AnimatePresence>
    </MotionConfig>,
    document.body,
  );
}

const windowSize = (): Size => ({ width: window.innerWidth, height: window.innerHeight });

/** Follows the pointer, wherever it goes, from a press until the button is released. */
function useGesture() {
  const [gesture, setGesture] = useState<{ kind: 'drag' | 'resize'; follow: (pointer: Point) => void }>();
  useEffect(() => {
    if (!gesture) return;
    const move = (event: MouseEvent) => gesture.follow({ x: event.clientX, y: event.clientY });
    const end = () => setGesture(undefined);
    window.addEventListener('mousemove', move);
    window.addEventListener('mouseup', end);
    return () => {
      window.removeEventListener('mousemove', move);
      window.removeEventListener('mouseup', end);
    };
  }, [gesture]);
  return [gesture?.kind, setGesture] as const;
}

function OpenPanel({
  width = 800,
  height = 600,
  minWidth = 400,
  minHeight = 300,
  resizable = true,
  initialPosition = 'center',
  className,
  contentClassName,
  style,
  children,
  ...rest
}: Omit<FloatingPanelProps, 'isOpen' | 'onClose'>) {
  const place = () => fitPanel({ width, height }, initialPosition, windowSize());
  const [box, setBox] = useState(place);
  const [layer] = useState(() => layerAbove(LAYERS.floatingPanel));
  const [gesture, startGesture] = useGesture();

  const wanted = `${width} ${height} ${initialPosition}`;
  const [fitted, setFitted] = useState(wanted);
  if (fitted !== wanted) {
    setFitted(wanted);
    setBox(place());
  }

  useLayoutEffect(() => registerSurface({ layer }), [layer]);

  function startDrag(event: ReactMouseEvent) {
    event.preventDefault();
    event.stopPropagation();
    const offset = { x: event.clientX - box.x, y: event.clientY - box.y };
    startGesture({
      kind: 'drag',
      follow: ({ x, y }) =>
        setBox((current) => ({
          ...current,
          ...boundPanel({ x: x - offset.x, y: y - offset.y }, current.width, windowSize()),
        })),
    });
  }

  function startResize(event: ReactMouseEvent) {
    event.preventDefault();
    event.stopPropagation();
    const { clientX, clientY } = event;
    const least = { width: minWidth, height: minHeight };
    startGesture({
      kind: 'resize',
      follow: ({ x, y }) => {
        const pulled = { width: box.width + x - clientX, height: box.height + y - clientY };
        setBox((current) => ({ ...current, ...resizePanel(pulled, least, current, windowSize()) }));
      },
    });
  }

  return (
    <motion.div
      ref={nameByHeading}
      role="dialog"
      {...rest}
      initial={{ opacity: 0, scale: 0.95 }}
      animate={{ opacity: 1, scale: 1 }}
      exit={{ opacity: 0, scale: 0.95 }}
      className={classNames('floating-panel', gesture === 'drag' && 'cursor-grabbing', className)}
      style={{
        left: box.x,
        top: box.y,
        width: box.width,
        height: box.height,
        zIndex: layer,
        ...style,
      }}
    >
      <div className={classNames('floating-panel-content', contentClassName)}>{children}</div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a window is moved by the pointer only */}
      <div className="floating-panel-handle" onMouseDown={startDrag} />
      {resizable && (
        // biome-ignore lint/a11y/noStaticElementInteractions: as above
        <div className="floating-panel-grip" onMouseDown={startResize}>
          <svg viewBox="0 0 16 16" aria-hidden="true">
            <path d="M15 1 1 15M15 6 6 15M15 11l-4 4" stroke="currentColor" strokeWidth="1.2" />
          </svg>
        </div>
      )}
    </motion.div>
  );
}
