/*
 * Places the timed events of a day side by side, so that events which overlap stand in different
 * columns. Events first become blocks of minute rows, which are put into the columns of a grid;
 * the grid is then split into groups that don't touch each other, and each group is read back as
 * blocks with a column and a width. The grid knows blocks by id only, so the events are paired
 * with them at the end.
 */
import { dayMs, isInView, minuteMs, pairWithEvents, type TimedEvent } from './arrangedEvent.ts';
import { createGridService, type Grid } from './createGridService.ts';

interface VerticalBlock {
  id: string;
  rowStart: number;
  rowLength: number;
}

export interface ArrangedBlock extends VerticalBlock {
  columnStart: number;
  columnLength: number;
  /** The number of columns in the block's group. */
  columnCount: number;
}

/** The blocks of one group. One with nothing to its right in any of its rows reaches the edge. */
export function getArrangedBlocks(grid: Grid): ArrangedBlock[] {
  const columnCount = grid.length;
  const blocks = new Map<string, ArrangedBlock>();
  // Columns are visited from left to right, so each row ends up with the rightmost block in it.
  const lastOfRow: (ArrangedBlock | undefined)[] = [];
  for (const [column, cells] of grid.entries()) {
    for (const [row, id] of cells.entries()) {
      if (id === undefined) continue;
      const place = { rowStart: row, rowLength: 1, columnStart: column, columnLength: 1 };
      const block = blocks.get(id) ?? { id, ...place, columnCount };
      block.rowLength = Math.max(block.rowLength, row - block.rowStart + 1);
      block.columnLength = column - block.columnStart + 1;
      blocks.set(id, block);
      lastOfRow[row] = block;
    }
  }
  // Take p in rows 0 to 89, q in 0 to 59 and r in 0 to 29, in columns 0, 1 and 2, with s in rows
  // 60 to 89 of column 1. Nothing is to the right of s, so it widens to 3 - 1 = 2 columns, while q
  // keeps one because r is beside it in the first 30 rows.
  return [...blocks.values()].map((block) => {
    const rows = lastOfRow.slice(block.rowStart, block.rowStart + block.rowLength);
    const isLast = rows.every((last) => last === block);
    return isLast ? { ...block, columnLength: columnCount - block.columnStart } : block;
  });
}

export function arrangeYAxisBlocks(
  blocks: readonly VerticalBlock[],
  { rowCount }: { rowCount: number },
): ArrangedBlock[] {
  const grid = createGridService({ rowCount });
  // Of blocks that start together the longest goes first and so gets the leftmost free column.
  const sorted = blocks.toSorted((a, b) => a.rowStart - b.rowStart || b.rowLength - a.rowLength);
  for (const { id, rowStart, rowLength } of sorted) {
    const column = grid.findAvailableColumn(rowStart, rowLength) ?? grid.insertColumnAtEnd();
    grid.mark(column, rowStart, rowLength, id);
  }

  const arranged: ArrangedBlock[] = [];
  for (let group = grid.findIsolatedSubGrid(0); group; ) {
    // Rows in a sub-grid count from the start of its group, so that start is added back to each
    // block.
    const { subGrid, rowStart, rowLength } = group;
    for (const block of getArrangedBlocks(subGrid)) {
      arranged.push({ ...block, rowStart: block.rowStart + rowStart });
    }
    group = grid.findIsolatedSubGrid(rowStart + rowLength);
  }
  return arranged;
}

/** Whether an event is placed by its hours, rather than listed above them. */
export const isRegularEvent = ({ allDay, start, end }: TimedEvent) =>
  !allDay && end - start <= dayMs;

/** Places the timed events of a day on rows of one minute. */
export function arrangeOneDayEvents<Event extends TimedEvent>(
  events: readonly Event[],
  {
    minMinutes,
    startOfDayTimestamp: dayStart,
  }: { minMinutes: number; startOfDayTimestamp: number },
) {
  const rowCount = dayMs / minuteMs;
  // Rounds up to whole minutes: 540.5 and 600.5 become 541 and 601, which keeps the length of 60.
  const toRow = (time: number) => Math.ceil((time - dayStart) / minuteMs);
  const blocks = events
    .filter((event) => isRegularEvent(event) && isInView(event, dayStart, dayStart + dayMs))
    .map(({ id, start, end }) => {
      // An event from the day before starts at row 0. A start in the last minute, such as 1439.5,
      // rounds up to 1440 and is moved back to 1439, as the grid finds no group that starts at
      // `rowCount` or later.
      const rowStart = Math.min(Math.max(0, toRow(start)), rowCount - 1);
      return { id, rowStart, rowLength: Math.max(minMinutes, toRow(end) - rowStart) };
    });
  return pairWithEvents(events)(arrangeYAxisBlocks(blocks, { rowCount }));
}
