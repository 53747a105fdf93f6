import {
  type Bounds,
  type CellPosition,
  contains,
  spanRectangle,
  type TableGrid,
} from './tableGrid.ts';

export const selectedAttribute = 'data-mail-table-selected';

/** A rectangle of cells, marked in the body. */
export function createCellSelection(bodyDocument: Document) {
  let anchor: CellPosition | undefined;
  let bounds: Bounds | undefined;
  let selected = new Set<Element>();

  function mark(cells: Set<Element>) {
    for (const cell of selected.difference(cells)) cell.removeAttribute(selectedAttribute);
    for (const cell of cells.difference(selected)) cell.setAttribute(selectedAttribute, '');
    selected = cells;
  }

  function clear() {
    mark(new Set());
    anchor = undefined;
    bounds = undefined;
  }

  /** Starts a new rectangle, unless `extend` is set and there is one. */
  function start(position: CellPosition, extend: boolean) {
    if (extend && anchor) return;
    clear();
    anchor = position;
  }

  function selectTo(grid: TableGrid, focus: CellPosition) {
    if (!anchor) return;
    const rectangle = spanRectangle(grid, anchor, focus);
    const inside = grid.cells.values().filter((position) => contains(rectangle, position));
    mark(new Set(inside.map(({ cell }) => cell)));
    bounds = rectangle;
    // A native selection keeps Copy enabled; the copy handler decides what is copied.
    const range = bodyDocument.createRange();
    range.selectNode(focus.cell);
    bodyDocument.getSelection()?.removeAllRanges();
    bodyDocument.getSelection()?.addRange(range);
  }

  return {
    start,
    selectTo,
    clear,
    getBounds: () => bounds,
    has: (cell: Element | undefined) => cell !== undefined && selected.has(cell),
  };
}
