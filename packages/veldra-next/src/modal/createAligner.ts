import type { Offset, Rectangle } from '../popup/rectangle.ts';
import { fitIntoRange, placementAligner, type WindowPlacement } from './placementAligner.ts';

export interface ModalAligner {
  getOffset: () => Offset;
  /** Puts the element where the user wants it; from then on its placement no longer counts. */
  setOffset: (offset: Offset) => void;
  /** Also keeps the element inside a rectangle, which is read at every alignment. */
  setAdditionalConstraint: (constraint: () => Rectangle) => void;
  destroy: () => void;
}

/** Keeps an element at its place in the window when one of the two changes size. */
export function createAligner(element: HTMLElement, placement: WindowPlacement): ModalAligner {
  const edges = placement === 'center' ? { left: '50%', top: '50%' } : placement;
  const alignX = placementAligner(edges.left, edges.right);
  const alignY = placementAligner(edges.top, edges.bottom);
  const current: Offset = { x: 0, y: 0 };
  let isAutomatic = true;
  // What has touched the right or the bottom edge follows it.
  let isAtRight = false;
  let isAtBottom = false;
  let getConstraint: (() => Rectangle) | undefined;

  function align(): void {
    const { clientWidth: width, clientHeight: height } = element;
    const { clientWidth: windowWidth, clientHeight: windowHeight } = document.documentElement;
    let x = isAtRight ? windowWidth - width : current.x;
    let y = isAtBottom ? windowHeight - height : current.y;
    if (isAutomatic) {
      x = alignX(width, windowWidth);
      y = alignY(height, windowHeight);
    }
    x = fitIntoRange(x, width, 0, windowWidth);
    y = fitIntoRange(y, height, 0, windowHeight);
    const constraint = getConstraint?.();
    if (constraint) {
      const { left, top } = constraint;
      x = fitIntoRange(x, width, left, left + constraint.width);
      y = fitIntoRange(y, height, top, top + constraint.height);
    }
    if (x + width >= windowWidth - 1) isAtRight = true;
    if (y + height >= windowHeight - 1) isAtBottom = true;
    Object.assign(current, { x, y });
    element.style.left = '0px';
    element.style.top = '0px';
    element.style.transform = `translate(${x}px, ${y}px)`;
  }

  const observer = new ResizeObserver(align);
  observer.observe(element);
  window.addEventListener('resize', align);

  return {
    getOffset: () => ({ ...current }),
    setOffset({ x, y }) {
      isAutomatic = false;
      Object.assign(current, { x, y });
      isAtRight = false;
      isAtBottom = false;
      align();
    },
    setAdditionalConstraint(constraint) {
      getConstraint = constraint;
    },
    destroy() {
      observer.disconnect();
      window.removeEventListener('resize', align);
    },
  };
}
