import type { Offset } from '../popup/rectangle.ts';

/**
 * Follows a pressed pointer until its button is released, also over embedded frames. `onMove` gets
 * how far it has travelled. Returns how to stop.
 */
export function followPointer(
  press: PointerEvent,
  onMove: (travel: Offset, event: PointerEvent) => void,
  onEnd: (event?: PointerEvent) => void,
): () => void {
  const { pointerId, pageX, pageY, target } = press;
  // The pressed element itself captures the pointer, so that a click on a button remains one.
  if (target instanceof Element && press.isTrusted) target.setPointerCapture(pointerId);
  const listeners = new AbortController();
  const end = (event?: PointerEvent) => {
    if (event && event.pointerId !== pointerId) return;
    listeners.abort();
    onEnd(event);
  };
  const move = (event: PointerEvent) => {
    if (event.pointerId !== pointerId) return;
    if (event.buttons === 0) end(event);
    else onMove({ x: event.pageX - pageX, y: event.pageY - pageY }, event);
  };
  const { signal } = listeners;
  document.addEventListener('pointermove', move, { signal });
  document.addEventListener('pointerup', end, { signal });
  document.addEventListener('pointercancel', end, { signal });
  return () => listeners.abort();
}
