import type { Offset } from '../popup/rectangle.ts';
import { followPointer } from './followPointer.ts';

/** Left or right, then top or bottom. */
export type Corner = 'LT' | 'RT' | 'LB' | 'RB';

const keep = (event?: Event) => {
  event?.preventDefault();
  event?.stopPropagation();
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
  let stop: (() => void) | undefined;

  const start = (press: PointerEvent) => {
    if (stop) return;
    keep(press);
    const from = getOffset();
    const { clientWidth, clientHeight } = container;
    const resize = ({ x, y }: Offset, event: PointerEvent) => {
      keep(event);
      const width = clientWidth + (isLeft ? -x : x);
      const height = clientHeight + (isTop ? -y : y);
      const place = (grownX: number, grownY: number) =>
        setOffset({ x: from.x - (isLeft ? grownX : 0), y: from.y - (isTop ? grownY : 0) });
      place(width - clientWidth, height - clientHeight);
      container.style.width = `${width}px`;
      container.style.height = `${height}px`;
      // Where its style allows no such size, the opposite corner stays in its place all the same.
      if (container.clientWidth !== width || container.clientHeight !== height) {
        place(container.clientWidth - clientWidth, container.clientHeight - clientHeight);
      }
    };
    stop = followPointer(press, resize, (event) => {
      keep(event);
      stop = undefined;
    });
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
