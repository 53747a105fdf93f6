import type { Offset } from '../popup/rectangle.ts';

/** Gets how far the pointer has travelled since the press. */
type OnMove = (travel: Offset, event: PointerEvent) => void;

/**
 * Follows each pointer that presses the handle until its button is released, also over embedded
 * frames. One that presses it meanwhile doesn't count.
 */
export function followPresses(
  handle: HTMLElement,
  onPress: (press: PointerEvent) => OnMove,
  onRelease?: (event: PointerEvent) => void,
): { destroy: () => void } {
  let following: AbortController | undefined;

  function start(press: PointerEvent) {
    if (following) return;
    const { pointerId, pageX, pageY, target } = press;
    const onMove = onPress(press);
    // The pressed element itself captures the pointer, so that a click on a button remains one.
    if (target instanceof Element && press.isTrusted) target.setPointerCapture(pointerId);

    function end(event: PointerEvent) {
      if (event.pointerId !== pointerId) return;
      stop();
      onRelease?.(event);
    }
    function move(event: PointerEvent) {
      if (event.pointerId !== pointerId) return;
      if (event.buttons === 0) end(event);
      else onMove({ x: event.pageX - pageX, y: event.pageY - pageY }, event);
    }
    following = new AbortController();
    const { signal } = following;
    document.addEventListener('pointermove', move, { signal });
    document.addEventListener('pointerup', end, { signal });
    document.addEventListener('pointercancel', end, { signal });
  }

  function stop() {
    following?.abort();
    following = undefined;
  }

  handle.addEventListener('pointerdown', start);
  return {
    destroy() {
      handle.removeEventListener('pointerdown', start);
      stop();
    },
  };
}
