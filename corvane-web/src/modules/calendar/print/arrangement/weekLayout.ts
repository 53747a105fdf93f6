/*
 * Turns the events of a week into rows of blocks measured in whole days, with no overlap inside a
 * row. Events are filtered and cut to the week, spread over the rows, and then joined to their
 * blocks again by id. Nothing is sorted here, so the order of the events decides which of them get
 * the upper rows.
 */
import { dayMs, isInView, pairWithEvents, type TimedEvent } from './arrangedEvent.ts';

interface HorizontalBlock {
  id: string;
  columnStart: number;
  columnLength: number;
}

const endOf = (block: HorizontalBlock) => block.columnStart + block.columnLength;

/** Puts each block, in the given order, into the first row that has room for it. */
export function arrangeXAxisBlocks(
  blocks: readonly HorizontalBlock[],
  { columnCount }: { columnCount: number },
): HorizontalBlock[][] {
  const rows: HorizontalBlock[][] = [];
  for (const block of blocks) {
    if (block.columnStart < 0 || block.columnStart >= columnCount) continue;
    // Ends are exclusive, so a block on day 0 and one that starts on day 1 can share a row.
    const free = rows.find((row) =>
      row.every((other) => endOf(other) <= block.columnStart || endOf(block) <= other.columnStart),
    );
    if (free) free.push(block);
    else rows.push([block]);
  }
  return rows;
}

/** Stacks the events of a week into rows over seven day columns. */
export function arrangeWeekEventInDayMode<Event extends TimedEvent>(
  events: readonly Event[],
  { startOfWeekTimestamp: weekStart }: { startOfWeekTimestamp: number },
) {
  const columnCount = 7;
  const weekEnd = weekStart + columnCount * dayMs;
  const blocks = events
    .filter((event) => isInView(event, weekStart, weekEnd))
    .map(({ id, start, end }) => {
      // Start rounds down and end rounds up, so a day counts once it is touched: 0.95 to 1.05
      // gives columns 0 and 1. A moment at day 2 would have length 0 and is raised to 1.
      const columnStart = Math.max(0, Math.floor((start - weekStart) / dayMs));
      const columnEnd = Math.min(columnCount, Math.ceil((end - weekStart) / dayMs));
      return { id, columnStart, columnLength: Math.max(1, columnEnd - columnStart) };
    });
  const pair = pairWithEvents(events);
  return arrangeXAxisBlocks(blocks, { columnCount }).map((row) =>
    pair(row).map((arranged) => ({
      ...arranged,
      isStartTimeBeforeView: arranged.event.start < weekStart,
      isEndTimeAfterView: arranged.event.end > weekEnd,
    })),
  );
}
