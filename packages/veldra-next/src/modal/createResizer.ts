import type { Offset } from '../popup/rectangle.ts';
import { followPresses } from './followPresses.ts';

/** Left or right, then top or bottom. */
export type Corner = 'LT' | 'RT' | 'LB' | 'RB';

const keep = (event: Event) => {
  event.preventDefault();
  event.stopPropagation();
};

/** Lets the user resize a container by the handle at one of its corners. */
export function createResizer(
  handle: HTMLElement,
  container: HTMLElement,
  corner: Corner,
  getOffset: () => Offset,
  setOffset: (offset: Offset) => void,
) {
  const isLeft = corner.startsWith('L');
  const isTop = corner.endsWith('T');
  return followPresses(
    handle,
    (press) => {
      keep(press);
      const from = getOffset();
      const { clientWidth, clientHeight } = container;
      const place = (grownX: number, grownY: number) =>
        setOffset({ x: from.x - (isLeft ? grownX : 0), y: from.y - (isTop ? grownY : 0) });
      return ({ x, y }, event) => {
        keep(event);
        const width = clientWidth + (isLeft ? -x : x);
        const height = clientHeight + (isTop ? -y : y);
        place(width - clientWidth, height - clientHeight);
        container.style.width = `${width}px`;
        container.style.height = `${height}px`;
        // Where its style allows no such size, the opposite corner stays in its place all the same.
        if (container.clientWidth !== width || container.clientHeight !== height) {
          place(container.clientWidth - clientWidth, container.clientHeight - clientHeight);
        }
      };
    },
    keep,
  );
}

const corners = ['LT', 'RT', 'LB', 'RB'] as const;

/** Takes the handles in the order left top, right top, left bottom, right bottom. */
export function createResizers(
  handles: readonly [HTMLElement, HTMLElement, HTMLElement, HTMLElement],
  container: HTMLElement,
  getOffset: () => Offset,
  setOffset: (offset: Offset) => void,
) {
  const resizers = corners.map((corner, index) =>
    createResizer(handles[index as 0], container, corner, getOffset, setOffset),
  );
  return {
    destory() {
      for (const resizer of resizers) resizer.destroy();
    },
  };
}
