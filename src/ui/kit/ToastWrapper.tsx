/*
 * Keeps a list of messages and shows them in a box fixed to one place of the window, with a short
 * animation as each comes and goes. Code outside drives it through the ref: `push` adds a message
 * and returns its key, and that key removes it again. Closing a message from within takes the same
 * way out. The list is the only record of what is shown, and `AnimatePresence` keeps a removed
 * message drawn until its exit has ended.
 */
import { AnimatePresence, MotionConfig, motion } from 'motion/react';
import {
  type ComponentProps,
  type CSSProperties,
  cloneElement,
  type ReactElement,
  type Ref,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import { classNames } from './classNames';
import { LAYERS, layerAbove } from './layers';
import type { NotificationProps } from './Notification';

export type ToastPlacement =
  'top-start' | 'top-center' | 'top-end' | 'bottom-start' | 'bottom-center' | 'bottom-end';

export type ToastNode = ReactElement<NotificationProps>;

export interface ToastHandle {
  element: HTMLElement | null;
  push: (node: ToastNode) => string;
  remove: (key?: string) => void;
  removeAll: () => void;
}

export interface ToastWrapperProps extends Omit<ComponentProps<'div'>, 'ref' | 'children'> {
  placement?: ToastPlacement;
  offsetX?: number;
  offsetY?: number;
  transitionType?: 'scale' | 'fade';
  block?: boolean;
  messageKey?: string;
  callback?: (element: HTMLElement | null) => void;
  ref?: Ref<ToastHandle>;
}

interface Message {
  key: string;
  node: ToastNode;
}

/**
 * `bottom-start` becomes a distance from the bottom and one from the left. In the centre `offsetX`
 * has no effect: the box starts at 50% and moves back by half its own width.
 */
function positionOf(placement: ToastPlacement, offsetX: number, offsetY: number): CSSProperties {
  const [edge, side] = placement.split('-');
  const position: CSSProperties = edge === 'bottom' ? { bottom: offsetY } : { top: offsetY };
  if (side === 'center') return { ...position, left: '50%', translate: '-50%' };
  return side === 'start' ? { ...position, left: offsetX } : { ...position, right: offsetX };
}

/**
 * Turns each of 12 random bytes into one digit of base 36: 40 % 36 = 4 gives `4`, and 46 % 36 = 10
 * gives `a`.
 */
function makeKey(): string {
  const characters = crypto.getRandomValues(new Uint8Array(12));
  return `_${Array.from(characters, (byte) => (byte % 36).toString(36)).join('')}`;
}

/** The messages of one corner of the window, one below the other. */
export function ToastWrapper({
  placement = 'top-end',
  offsetX = 30,
  offsetY = 30,
  transitionType = 'scale',
  block = false,
  messageKey,
  callback,
  className,
  style,
  ref,
  ...rest
}: ToastWrapperProps) {
  const container = useRef<HTMLDivElement>(null);
  const [messages, setMessages] = useState<Message[]>([]);
  // One value for the whole box, so a new message lifts those already shown along with it.
  const [layer, setLayer] = useState<number>(LAYERS.toast);

  function remove(key?: string) {
    // Without a key the newest message goes. An unknown key or an empty list changes nothing.
    setMessages((shown) => (key ? shown.filter((message) => message.key !== key) : shown.slice(0, -1)));
  }

  // Without a list of dependencies the handle is rebuilt at each render, so `element` and
  // `messageKey` are up to date in it.
  useImperativeHandle(ref, () => ({
    element: container.current,
    push(node) {
      const key = messageKey ?? makeKey();
      // A message about something done in a dialog must be readable above that dialog.
      setLayer(layerAbove(LAYERS.toast));
      // A message with the same key is taken out and the new one put at the end. With a fixed
      // `messageKey`, pushes thus replace each other instead of piling up.
      setMessages((shown) => [...shown.filter((message) => message.key !== key), { key, node }]);
      return key;
    },
    remove,
    removeAll: () => setMessages([]),
  }));

  // Serves as both start and end, so a message leaves the way it came.
  const hidden = transitionType === 'scale' ? { opacity: 0, scale: 0.75 } : { opacity: 0 };
  const shown = transitionType === 'scale' ? { opacity: 1, scale: 1 } : { opacity: 1 };

  return (
    <MotionConfig reducedMotion="user" transition={{ type: 'tween', duration: 0.15 }}>
      <div
        {...rest}
        ref={(element) => {
          // This function takes the place of a plain ref, so it must fill `container` itself for
          // the handle to read.
          container.current = element;
          callback?.(element);
        }}
        className={classNames('toast', block && 'w-full', className)}
        style={{ zIndex: layer, ...positionOf(placement, offsetX, offsetY), ...style }}
      >
        <AnimatePresence>
          {messages.map(({ key, node }) => (
            <motion.div key={key} initial={hidden} animate={shown} exit={hidden}>
              {cloneElement(node, {
                ...rest,
                triggerByToast: true,
                // Replaces the message's own handler in the copy, hence the call through
                // `node.props`. That handler runs before the removal, so if it throws, the message
                // stays.
                onClose: (event) => {
                  node.props.onClose?.(event);
                  remove(key);
                },
              })}
            </motion.div>
          ))}
        </AnimatePresence>
      </div>
    </MotionConfig>
  );
}
