export interface ListenerHandle {
  remove(): void;
}

/** Never passive, so that the handler can stop a touch from scrolling the page. */
export function listen<Type extends keyof GlobalEventHandlersEventMap>(
  type: Type,
  handler: (event: GlobalEventHandlersEventMap[Type]) => void,
  target: GlobalEventHandlers = document,
): ListenerHandle {
  target.addEventListener(type, handler, { passive: false });
  return { remove: () => target.removeEventListener(type, handler) };
}

export function combine(...handles: ListenerHandle[]): ListenerHandle {
  return {
    remove() {
      for (const handle of handles) handle.remove();
    },
  };
}

/** Reports a touch once it has been held still for `thresholdMs`. */
export function listenToLongPress(
  thresholdMs: number,
  onLongPress: (touchStart: TouchEvent) => void,
): ListenerHandle {
  let pending: ListenerHandle | undefined;
  const cancel = () => pending?.remove();
  const start = listen('touchstart', (event) => {
    cancel();
    const timer = setTimeout(() => {
      cancel();
      onLongPress(event);
    }, thresholdMs);
    pending = combine(
      { remove: () => clearTimeout(timer) },
      listen('touchmove', cancel),
      listen('touchend', cancel),
      listen('touchcancel', cancel),
    );
  });
  return combine(start, { remove: cancel });
}

/** Whether the browser made this mouse event up after a touch. */
export function isEmulatedMouseEvent(
  event: MouseEvent & { sourceCapabilities?: { firesTouchEvents: boolean } | null },
): boolean {
  return event.sourceCapabilities?.firesTouchEvents === true;
}
