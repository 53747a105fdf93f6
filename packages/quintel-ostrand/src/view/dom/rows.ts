/*
 * Works out the visual lines of a block from the boxes of its content and fits other boxes to
 * those lines. `splitRows` gathers the measured boxes into rows, `fitRows` stretches boxes to such
 * rows, and `mergeRects` joins the neighbours among them. Measured places are relative to the
 * viewport until `fitRows` subtracts its offset.
 */
import { type PlainRect, toPlainRect } from './geometry.ts';
import { Selector } from './Selector.ts';

/** One visual line of a block. */
export interface Row {
  top: number;
  height: number;
}

/** The boxes of everything that a block shows. */
export function getDOMRects(element: Element): PlainRect[] {
  const find = (selector: string) => [...element.querySelectorAll(selector)];
  // A mention or picture counts as one box, so the leaves inside it are left out.
  const leaves = find(`[${Selector.leaf}]`).filter((leaf) => !leaf.closest(`[${Selector.void}]`));
  const codeBlocks = find('.CodeMirror').map((code) => code.closest(`[${Selector.leafBlock}]`));
  return [
    ...leaves.flatMap((leaf) => [...leaf.getClientRects()]),
    ...find(`[${Selector.void}]`).map((each) => each.getBoundingClientRect()),
    ...codeBlocks.flatMap((block) => block?.getBoundingClientRect() ?? []),
  ].map(toPlainRect);
}

/** The lines of a block from top to bottom; with `extendToFill` they cover it without gaps. */
export function splitRows(block: Element, extendToFill = false): Row[] {
  const { top, bottom, height } = block.getBoundingClientRect();
  const rows: Row[] = [];
  for (const rect of getDOMRects(block)) {
    // The first row that ends below the top of the box. A box that begins exactly where a row ends
    // is not part of it.
    const index = rows.findIndex((row) => rect.top < row.top + row.height);
    const row = rows[index];
    const rectBottom = rect.top + rect.height;
    if (!row) {
      rows.push({ top: rect.top, height: rect.height });
    } else if (rectBottom <= row.top) {
      // The box ends above the row, so it becomes a row of its own in front, which keeps the order
      // from top to bottom.
      rows.splice(index, 0, { top: rect.top, height: rect.height });
    } else {
      // Any overlap joins the row: a box from 5 to 25 extends a row from 10 to 30 to one from 5 to
      // 30.
      const rowTop = Math.min(row.top, rect.top);
      rows[index] = { top: rowTop, height: Math.max(row.top + row.height, rectBottom) - rowTop };
    }
  }
  // An empty block still has one line, as high as itself.
  if (rows.length === 0) return [{ top, height }];
  return extendToFill ? fillBlock(rows, top, bottom) : rows;
}

/**
 * Neighbours meet halfway: rows from 10 to 28 and 32 to 50 in a block from 0 to 60 become 0 to 30
 * and 30 to 60.
 */
function fillBlock(rows: readonly Row[], top: number, bottom: number): Row[] {
  const borders = rows.slice(1).map((row, index) => {
    const above = rows[index] ?? row;
    return (above.top + above.height + row.top) / 2;
  });
  const edges = [top, ...borders, bottom];
  return rows.map((_, index) => {
    const rowTop = edges[index] ?? top;
    return { top: rowTop, height: (edges[index + 1] ?? bottom) - rowTop };
  });
}

/** Gives each box the height of its line, relative to another box. */
export function fitRows(
  rows: readonly Row[],
  rects: readonly PlainRect[],
  offsetRect: Pick<PlainRect, 'left' | 'top'>,
): PlainRect[] {
  return rects.flatMap(({ left, top, width, height }) => {
    const row = rows.find((each) => top < each.top + each.height);
    // A box beside no row is dropped, not moved to the closest one.
    if (!row || top + height < row.top) return [];
    return [
      { left: left - offsetRect.left, top: row.top - offsetRect.top, width, height: row.height },
    ];
  });
}

/** Joins boxes that touch on one line. Sorts the given list. */
export function mergeRects(rects: PlainRect[]): PlainRect[] {
  // Only the last merged box is compared, so neighbours have to follow each other.
  rects.sort((a, b) => a.top - b.top || a.left - b.left);
  const merged: PlainRect[] = [];
  for (const rect of rects) {
    const last = merged.at(-1);
    const touches =
      last !== undefined &&
      Math.round(last.top) === Math.round(rect.top) &&
      Math.round(last.left + last.width) >= Math.round(rect.left);
    if (!touches) {
      merged.push(rect);
      continue;
    }
    // A box may end inside the one before it, which must not shrink the result.
    const right = Math.max(last.left + last.width, rect.left + rect.width);
    const { left } = last;
    // A new object leaves the given boxes unchanged. Its height is that of the later box, which
    // suits boxes already fitted to one row.
    merged[merged.length - 1] = { left, top: rect.top, width: right - left, height: rect.height };
  }
  return merged;
}
