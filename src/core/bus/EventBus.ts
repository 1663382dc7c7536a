import type { AppEvents } from './events';

type EventName = keyof AppEvents;
type Handler<Name extends EventName> = (...args: AppEvents[Name]) => void;
type AnyHandler = (...args: unknown[]) => void;

const handlers = new Map<string, AnyHandler[]>();

/**
 * Carries requests between screens that do not import each other. Delivery is synchronous: when `emit`
 * returns, every handler has run. A handler that throws ends the delivery, and the sender gets the error.
 */
export const EventBus = {
  on<Name extends EventName>(name: Name, handler: Handler<Name>): void {
    handlers.set(name, [...(handlers.get(name) ?? []), handler as AnyHandler]);
  },

  /** Removes one handler, or all handlers of the name when none is given. */
  off<Name extends EventName>(name: Name, handler?: Handler<Name>): void {
    const left = handler ? (handlers.get(name) ?? []).filter((known) => known !== handler) : [];
    if (left.length > 0) handlers.set(name, left);
    else handlers.delete(name);
  },

  emit<Name extends EventName>(name: Name, ...args: AppEvents[Name]): void {
    for (const handler of handlers.get(name) ?? []) handler(...args);
  },

  clear(): void {
    handlers.clear();
  },

  /** The handlers by event name, for diagnostics. */
  getInstance: (): ReadonlyMap<string, readonly AnyHandler[]> => handlers,
};
