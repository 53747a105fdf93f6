import type { Offset } from '../popup/rectangle.ts';
import { followPointer } from './followPointer.ts';

/** Lets the user move something by its handle. */
export function createDragger(
  handle: HTMLElement,
  getOffset: () => Offset,
  setOffset: (offset: Offset) => void,
) {
  let stop: (() => void) | undefined;
  const start = (press: PointerEvent) => {
    if (stop) return;
    const from = getOffset();
    stop = followPointer(
      press,
      ({ x, y }) => setOffset({ x: from.x + x, y: from.y + y }),
      () => {
        stop = undefined;
      },
    );
  };
  handle.addEventListener('pointerdown', start);
  return {
    destroy() {
      handle.removeEventListener('pointerdown', start);
      stop?.();
      stop = undefined;
    },
  };
}
