import { AnimatePresence, MotionConfig, motion } from 'motion/react';
import {
  type ComponentProps,
  type PointerEvent,
  type MouseEvent as PressEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { classNames } from './classNames';
import { followPointer } from './followPointer';
import { nameByHeading } from './nameByHeading';
import { boundPanel, fitPanel, followWindow, type PanelPosition, resizePanel, type Size } from './placePanel';
import { useInFront } from './useInFront';

export interface FloatingPanelProps extends Omit<ComponentProps<typeof motion.div>, 'children'> {
  isOpen: boolean;
  /** For the screen's own close button: the panel has none. */
  onClose?: () => void;
  /** Changes when the user asks for the panel again: it comes to the front, as it does when pressed. */
  calls?: number;
  width?: number | string;
  height?: number | string;
  minWidth?: number;
  minHeight?: number;
  resizable?: boolean;
  initialPosition?: PanelPosition;
  contentClassName?: string;
  children?: ReactNode;
}

const HEADER_HEIGHT_PX = 56;
const CONTROLS = 'button, a, input, select, textarea, label, [role="combobox"]';

/** A window above the page, which stays in use. The screen draws the header, by which it is moved, on top. */
export function FloatingPanel({ isOpen, onClose: _screens, ...rest }: FloatingPanelProps) {
  return createPortal(
    <MotionConfig reducedMotion="user" transition={{ duration: 0.15 }}>
      <AnimatePresence>{isOpen && <OpenPanel {...rest} />}</AnimatePresence>
    </MotionConfig>,
    document.body,
  );
}

const windowSize = (): Size => ({ width: window.innerWidth, height: window.innerHeight });

function OpenPanel({
  width = 800,
  height = 600,
  minWidth = 400,
  minHeight = 300,
  resizable = true,
  initialPosition = 'center',
  calls,
  className,
  contentClassName,
  style,
  children,
  ...rest
}: Omit<FloatingPanelProps, 'isOpen' | 'onClose'>) {
  const place = () => fitPanel({ width, height }, initialPosition, windowSize());
  const [box, setBox] = useState(place);
  const { panel, layer, raise } = useInFront(calls);
  const [isDragged, setIsDragged] = useState(false);

  const wanted = `${width} ${height} ${initialPosition}`;
  const [fitted, setFitted] = useState(wanted);
  if (fitted !== wanted) {
    setFitted(wanted);
    setBox(place());
  }

  useLayoutEffect(() => nameByHeading(panel.current), [panel]);
  useEffect(() => {
    const follow = () => setBox((current) => ({ ...current, ...followWindow(current, windowSize()) }));
    window.addEventListener('resize', follow);
    return () => window.removeEventListener('resize', follow);
  }, []);

  // A dialog that the screen has opened over the panel is no part of it.
  const raiseIfPressed = ({ currentTarget, target }: PointerEvent) => {
    if (currentTarget.contains(target as Element)) raise();
  };

  function startDrag(press: PressEvent) {
    const pressed = press.target as Element;
    // What the screen draws outside the panel, such as an open list, is none of its header.
    const isOnHeader = press.currentTarget.contains(pressed) && press.clientY < box.y + HEADER_HEIGHT_PX;
    if (!isOnHeader || pressed.closest(CONTROLS)) return;
    press.preventDefault();
    press.stopPropagation();
    const offset = { x: press.clientX - box.x, y: press.clientY - box.y };
    setIsDragged(true);
    followPointer(
      ({ clientX, clientY }) => {
        const corner = { x: clientX - offset.x, y: clientY - offset.y };
        setBox((current) => ({ ...current, ...boundPanel(corner, current.width, windowSize()) }));
      },
      () => setIsDragged(false),
    );
  }

  function startResize(press: PressEvent) {
    press.preventDefault();
    press.stopPropagation();
    const least = { width: minWidth, height: minHeight };
    followPointer(({ clientX, clientY }) => {
      const width = box.width + clientX - press.clientX;
      const height = box.height + clientY - press.clientY;
      setBox((current) => ({ ...current, ...resizePanel({ width, height }, least, current, windowSize()) }));
    });
  }

  return (
    <motion.div
      ref={panel}
      role="dialog"
      tabIndex={-1}
      {...rest}
      initial={{ opacity: 0, scale: 0.95 }}
      animate={{ opacity: 1, scale: 1 }}
      exit={{ opacity: 0, scale: 0.95 }}
      onPointerDownCapture={raiseIfPressed}
      className={classNames('floating-panel', isDragged && 'cursor-grabbing', className)}
      style={{
        left: box.x,
        top: box.y,
        width: box.width,
        height: box.height,
        zIndex: layer,
        ...style,
      }}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a window is moved by the pointer only */}
      <div className={classNames('floating-panel-content', contentClassName)} onMouseDown={startDrag}>
        {children}
      </div>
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
