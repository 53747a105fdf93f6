import type { Heap } from './Heap.ts';
import { CELL_COST, type Cell, Properties } from './Properties.ts';
import { check } from './PstFormatError.ts';

const TABLE_SIGNATURE = 0x7c;
const COLUMNS_OFFSET = 22;
const COLUMN_SIZE = 8;

function* readRawRows(heap: Heap, info: Buffer): Generator<Buffer> {
  const rowSize = info.readUInt16LE(8);
  check(rowSize >= 4, 'The rows of a table are too short');
  // A row never crosses a block, so a block may end with padding.
  for (const block of heap.readValueBlocks(info.readUInt32LE(14))) {
    for (let end = rowSize; end <= block.length; end += rowSize) {
      heap.database.budget.spend(CELL_COST);
      yield block.subarray(end - rowSize, end);
    }
  }
}

/** The ids of the nodes that a table lists, in the table's order. */
export function readRowIds(heap: Heap): number[] {
  return readRawRows(heap, heap.getRoot(TABLE_SIGNATURE))
    .map((row) => row.readUInt32LE(0))
    .toArray();
}

/** Reads the cells of up to four bytes, which include all strings and binaries. */
export function readRows(heap: Heap, codePage?: number): Properties[] {
  const info = heap.getRoot(TABLE_SIGNATURE);
  const bitmapOffset = info.readUInt16LE(6);
  const columnsEnd = COLUMNS_OFFSET + info.readUInt8(1) * COLUMN_SIZE;
  return Array.from(readRawRows(heap, info), (row) => {
    const cells = new Map<number, Cell>();
    for (let column = COLUMNS_OFFSET; column < columnsEnd; column += COLUMN_SIZE) {
      const width = info.readUInt8(column + 6);
      const bit = info.readUInt8(column + 7);
      const hasValue = row.readUInt8(bitmapOffset + (bit >> 3)) & (0x80 >> (bit & 7));
      if (!hasValue || width > 4) continue;
      cells.set(info.readUInt16LE(column + 2), {
        type: info.readUInt16LE(column),
        value: row.readUIntLE(info.readUInt16LE(column + 4), width),
      });
    }
    heap.database.budget.spend(cells.size * CELL_COST);
    return new Properties(heap, cells, codePage);
  });
}
