/*
 * Rebuilds the grid from the DOM alone, so the result doesn't depend on the editor's own table
 * model.
 */
import { expect } from 'vitest';

type Cell = HTMLTableCellElement;

/** Lays the table out by the rules of HTML, and expects one cell in every slot. */
export function expectOneCellInEachSlot(table: HTMLTableElement): void {
  const rows = [...table.rows];
  const slots = rows.map((): Cell[] => []);
  rows.forEach((row, rowIndex) => {
    for (const cell of row.cells) {
      let col = 0;
      // Passes over slots that a cell from a row above already fills.
      while (slots[rowIndex]?.[col]) col += 1;
      for (let r = rowIndex; r < rowIndex + cell.rowSpan; r += 1) {
        // Fails for a `rowSpan` that runs past the last row or out of its section.
        expect(rows[r]?.parentNode).toBe(row.parentNode);
        for (let c = col; c < col + cell.colSpan; c += 1) {
          expect(slots[r]?.[c]).toBe(undefined);
          (slots[r] as Cell[])[c] = cell;
        }
      }
    }
  });
  const widths = new Set(slots.map((row) => row.filter(Boolean).length));
  expect(widths.size).toBe(1);
  // A gap counts in `length` but not among the filled slots, so the two differ.
  expect(widths).toEqual(new Set([slots[0]?.length]));
}
