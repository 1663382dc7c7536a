import { createRoot } from 'react-dom/client';
import { type ToastHandle, type ToastNode, ToastWrapper, type ToastWrapperProps } from './ToastWrapper';

export interface ToastOptions extends Omit<ToastWrapperProps, 'ref'> {
  /** Who receives a new container: the document's body, unless told otherwise. */
  wrapper?: HTMLElement | (() => HTMLElement);
}

/** One container per place. One that is still being drawn is a promise, so that no place ever gets two. */
const wrappers = new Map<string, ToastHandle | Promise<ToastHandle>>();

function placeOf({ placement, block }: ToastOptions): string {
  if (block && placement?.includes('top')) return 'top-full';
  if (block && placement?.includes('bottom')) return 'bottom-full';
  return placement || 'default';
}

function createWrapper({ wrapper, ...options }: ToastOptions): Promise<ToastHandle> {
  const parent = (typeof wrapper === 'function' ? wrapper() : wrapper) ?? document.body;
  const root = createRoot(parent.appendChild(document.createElement('div')));
  return new Promise((resolve) => {
    const receive = (handle: ToastHandle | null) => {
      if (handle) resolve(handle);
    };
    root.render(<ToastWrapper {...options} ref={receive} />);
  });
}

function push(node: ToastNode, options: ToastOptions = {}): string | Promise<string> {
  const place = placeOf(options);
  const known = wrappers.get(place);
  if (known && !(known instanceof Promise)) return known.push(node);

  const pending = known ?? createWrapper(options);
  wrappers.set(place, pending);
  return pending.then((handle) => {
    wrappers.set(place, handle);
    return handle.push(node);
  });
}

function forEachWrapper(act: (handle: ToastHandle) => void) {
  for (const wrapper of wrappers.values()) {
    if (wrapper instanceof Promise) void wrapper.then(act);
    else act(wrapper);
  }
}

/** Shows a notification for a while, in a corner of the window. The key it answers removes it early. */
export const toast = Object.assign((node: ToastNode) => push(node), {
  push,
  remove: (key: string) => forEachWrapper((wrapper) => wrapper.remove(key)),
  removeAll: () => forEachWrapper((wrapper) => wrapper.removeAll()),
});
