import { getElementBoundingRectInIframe } from '#web/utils/index.ts';
import { type Axis, lineCount, type TableGrid } from './tableGrid.ts';

export function measureInPage(srcElement: Element, iframeElement: Element): DOMRect {
  const { left, top, width, height } = getElementBoundingRectInIframe({
    srcElement,
    iframeElement,
  });
  return new DOMRect(left, top, width, height);
}

/** Where a table and its lines are, in page coordinates. */
export interface TableGeometry {
  grid: TableGrid;
  frame: Element;
  rtl: boolean;
  rect: DOMRect;
}

/** In a right-to-left table, column coordinates are mirrored so that they grow with the index. */
export const mirror = ({ rtl, rect }: TableGeometry, axis: Axis, coordinate: number) =>
  rtl && axis === 'column' ? rect.left + rect.right - coordinate : coordinate;

/** The leading edge of a row or column. */
export function lineEdge(geometry: TableGeometry, axis: Axis, index: number): number {
  const { grid, frame, rtl, rect } = geometry;
  if (index >= lineCount(grid, axis)) return axis === 'row' ? rect.bottom : rect.right;
  if (index <= 0) return axis === 'row' ? rect.top : rect.left;
  const origin =
    axis === 'row'
      ? grid.table.rows[index]
      : grid.rows.find((row) => row[index]?.left === index)?.[index]?.cell;
  if (!origin) return lineEdge(geometry, axis, index - 1);
  const { top, left, right } = measureInPage(origin, frame);
  return axis === 'row' ? top : mirror(geometry, axis, rtl ? right : left);
}

/** The index of the row or column under a page coordinate. */
export function lineAt(geometry: TableGeometry, axis: Axis, coordinate: number): number {
  const position = mirror(geometry, axis, coordinate);
  let [low, high] = [0, lineCount(geometry.grid, axis) - 1];
  while (low < high) {
    const middle = Math.ceil((low + high) / 2);
    if (lineEdge(geometry, axis, middle) <= position) low = middle;
    else high = middle - 1;
  }
  return low;
}

/** The part of the page in which the frame's scroll containers show it. */
export function measureVisibleArea(frame: Element): DOMRect {
  let [left, top, right, bottom] = [0, 0, window.innerWidth, window.innerHeight];
  for (let node = frame.parentElement; node && node !== document.body; node = node.parentElement) {
    if (getComputedStyle(node).overflow === 'visible') continue;
    const rect = node.getBoundingClientRect();
    [left, top] = [Math.max(left, rect.left), Math.max(top, rect.top)];
    [right, bottom] = [Math.min(right, rect.right), Math.min(bottom, rect.bottom)];
  }
  return new DOMRect(left, top, Math.max(0, right - left), Math.max(0, bottom - top));
}
