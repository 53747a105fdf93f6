/** First and last logical row and column, inclusive. */
export type Bounds = { top: number; bottom: number; left: number; right: number };
/**
 * For a whole row or column from `lineSpan`, the bounds cover the line while `cell` is just the
 * first cell found in it.
 */
export type CellPosition = Bounds & { cell: HTMLTableCellElement };
export type Axis = 'row' | 'column';

export interface TableGrid {
  table: HTMLTableElement;
  /** A merged cell stands in every slot that it covers. */
  rows: (CellPosition | undefined)[][];
  width: number;
  cells: Map<Element, CellPosition>;
}

/**
 * Limits both the slots covered by cells and the full width times the number of rows.
 */
const maxSlots = 500_000;

/** Tables that hold data; those that only lay out a newsletter get no tools. */
export function isSelectableTable(table: HTMLTableElement): boolean {
  return (
    table.rows.length > 1 &&
    !table.matches('[role="presentation"], [role="none"]') &&
    !table.querySelector('table, h1, h2, h3') &&
    [...table.rows].some((row) => row.cells.length > 1)
  );
}

/** Undefined for a table without cells, or with spans that would make a huge grid. */
export function buildTableGrid(table: HTMLTableElement): TableGrid | undefined {
  const rowElements = [...table.rows];
  const grid: TableGrid = { table, rows: rowElements.map(() => []), width: 0, cells: new Map() };
  // Later rows overwrite earlier ones under the same key, leaving the last row index of each
  // section. Row spans may not reach past it.
  const lastRowOfSection = new Map(rowElements.map((row, index) => [row.parentElement, index]));
  let slots = 0;

  for (const [top, row] of rowElements.entries()) {
    const lastRow = lastRowOfSection.get(row.parentElement) ?? top;
    let left = 0;
    for (const cell of row.cells) {
      // Skips slots already covered by a cell spanning down from a row above.
      while (grid.rows[top]?.[left]) left++;
      // A row span of 0 runs to the end of the section. A span of 5 starting in row 1 of a section
      // that ends at row 3 gives min(5, 3) = 3.
      const bottom = cell.rowSpan === 0 ? lastRow : Math.min(top + cell.rowSpan - 1, lastRow);
      const position = { cell, top, bottom, left, right: left + cell.colSpan - 1 };
      slots += (bottom - top + 1) * cell.colSpan;
      grid.width = Math.max(grid.width, position.right + 1);
      // Checked before the slots are filled, so an enormous span is rejected without looping over
      // it. For example, 1,000 rows at width 600 make 600,000 and exceed the limit.
      if (Math.max(slots, grid.width * rowElements.length) > maxSlots) return undefined;
      for (const covered of grid.rows.slice(top, bottom + 1)) {
        for (let column = left; column <= position.right; column++) covered[column] = position;
      }
      grid.cells.set(cell, position);
      left = position.right + 1;
    }
  }
  return grid.cells.size > 0 ? grid : undefined;
}

const unite = (a: Bounds, b: Bounds): Bounds => ({
  top: Math.min(a.top, b.top),
  bottom: Math.max(a.bottom, b.bottom),
  left: Math.min(a.left, b.left),
  right: Math.max(a.right, b.right),
});

const overlaps = (a: Bounds, b: Bounds) =>
  a.top <= b.bottom && a.bottom >= b.top && a.left <= b.right && a.right >= b.left;

export const contains = (outer: Bounds, inner: Bounds) =>
  inner.top >= outer.top &&
  inner.bottom <= outer.bottom &&
  inner.left >= outer.left &&
  inner.right <= outer.right;

/** The smallest rectangle around two positions that cuts through no merged cell. */
export function spanRectangle(grid: TableGrid, anchor: Bounds, focus: Bounds): Bounds {
  let bounds = unite(anchor, focus);
  // Growing to take in one merged cell can cut through another that was already visited, so passes
  // repeat until nothing changes. With rows 0 to 2 and columns 0 to 1, a cell in row 1 over
  // columns 1 to 2 widens the bounds to columns 0 to 2. The bounds only grow and stay within the
  // grid's cells, so the loop ends.
  for (let hasGrown = true; hasGrown; ) {
    hasGrown = false;
    for (const position of grid.cells.values()) {
      if (!overlaps(bounds, position) || contains(bounds, position)) continue;
      bounds = unite(bounds, position);
      hasGrown = true;
    }
  }
  return bounds;
}

export const lineCount = (grid: TableGrid, axis: Axis) =>
  axis === 'row' ? grid.rows.length : grid.width;

/** A position that covers a whole row or column. */
export function lineSpan(grid: TableGrid, axis: Axis, index: number): CellPosition | undefined {
  // Rows can have empty slots, so the first filled one is taken. An index out of range, or a line
  // without cells, gives undefined.
  const first = (axis === 'row' ? grid.rows[index] : grid.rows.map((row) => row[index]))?.find(
    Boolean,
  );
  if (!first) return undefined;
  return axis === 'row'
    ? { cell: first.cell, top: index, bottom: index, left: 0, right: grid.width - 1 }
    : { cell: first.cell, top: 0, bottom: grid.rows.length - 1, left: index, right: index };
}
