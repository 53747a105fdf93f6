type Handler = (event: unknown) => void;

interface ListenerTarget {
  addEventListener(type: string, handler: Handler, capture?: boolean): void;
  removeEventListener(type: string, handler: Handler, capture?: boolean): void;
}

const takesListeners = (target: unknown): target is ListenerTarget =>
  typeof (target as Partial<ListenerTarget> | undefined)?.addEventListener === 'function';

/** Adds a listener and returns a function that removes it; nothing if the target takes none. */
export function bindEventRemovable(
  target: unknown,
  type: string,
  handler: Handler,
  isOnce = false,
  isCapturing = false,
): (() => void) | undefined {
  if (!takesListeners(target)) return undefined;
  const remove = () => target.removeEventListener(type, listener, isCapturing);
  function listener(event: unknown): void {
    if (isOnce) remove();
    handler(event);
  }
  target.addEventListener(type, listener, isCapturing);
  return remove;
}

/** Adds a listener for good. Returns its own `this`, for further calls. */
export function bindEvent<Context>(
  this: Context,
  ...args: Parameters<typeof bindEventRemovable>
): Context {
  bindEventRemovable(...args);
  return this;
}
