import { type PointerEvent, useRef } from 'react';

/** Lets a person move the window by a part of its page, as by a title bar. */
export function useWindowDrag() {
  const grip = useRef<{ x: number; y: number }>(undefined);

  return {
    onPointerDown(event: PointerEvent) {
      const isControl = event.target instanceof Element && event.target.closest('button, a, input');
      if (event.button !== 0 || isControl) return;
      event.currentTarget.setPointerCapture(event.pointerId);
      grip.current = { x: event.screenX - screenX, y: event.screenY - screenY };
    },
    onPointerMove(event: PointerEvent) {
      const { current } = grip;
      if (current) moveTo(event.screenX - current.x, event.screenY - current.y);
    },
    onLostPointerCapture() {
      grip.current = undefined;
    },
  };
}
