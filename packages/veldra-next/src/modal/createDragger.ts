import type { Offset } from '../popup/rectangle.ts';
import { followPresses } from './followPresses.ts';

/** Lets the user move something by its handle. */
export function createDragger(
  handle: HTMLElement,
  getOffset: () => Offset,
  setOffset: (offset: Offset) => void,
) {
  return followPresses(handle, () => {
    const from = getOffset();
    return ({ x, y }) => setOffset({ x: from.x + x, y: from.y + y });
  });
}
