import { type EitherResult, ok } from 'corvane-err-utils';
import { PageBuffer } from '../binary/pageBuffer.ts';
import { MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH } from '../ndb/block.ts';
import type { Subnode } from '../ndb/subnodeTreeWriter.ts';
import { B_TREE_ON_HEAP_HEADER_BYTE_LENGTH } from './bTreeOnHeap.ts';
import {
  HeapOnNode,
  type HeapPage,
  joinHeapPages,
  MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH,
  UNICODE_HEAP_CLIENT_SIGNATURE,
} from './heapOnNode.ts';
import { encodeInlineValue, encodeTime } from './inlineValue.ts';
import type { PropertyRecord } from './property.ts';
import type { EncodedObject } from './propertyContext.ts';
import type { ColumnLayout, TableLayout } from './tableLayout.ts';
import { encodeUnicodeTableRowIndex } from './tableRowIndex.ts';
import { ROWS_NODE_ID, ValueStore } from './valueStore.ts';

/** Some readers look for the row index in the first allocation, whatever the header says. */
const ROW_INDEX_HEAP_ID = 0x20;
const HEADER_HEAP_ID = 0x40;
/** Some readers lose rows that stand on a later page of the heap. */
const MAXIMUM_HEAP_PAGE_COUNT_WITH_ROWS = 8;
/** The pages behind it are enough for the index of three million rows. */
const LAST_HEAP_PAGE_FOR_VALUES = 0xf000;
const ROW_INDEX_REFERENCE_OFFSET = 10;
const ROWS_REFERENCE_OFFSET = 14;
/** Mail programs raise it when they change a row. */
const ROW_VERSION = 1;
/** The bits of the row's id and version, which every row has. */
const LEADING_CELLS_EXIST = 0xc0;

export interface TableRow {
  rowId: number;
  properties: readonly PropertyRecord[];
}

/** Parts of a table that will not change any more, each one block of its node or of a subnode. */
export interface SettledTableBlocks {
  heapPages: HeapPage[];
  rowBlocks: Uint8Array[];
}

/** What is left when all rows are in. Row blocks, if there are any, form a subnode of their own. */
export interface FinishedTable extends SettledTableBlocks {
  subnodes: Subnode[];
}

/** A table of any size, built row by row; its settled parts can be written in between. */
export class TableContext {
  readonly #layout: TableLayout;
  readonly #heap: HeapOnNode;
  readonly #values: ValueStore;
  readonly #rowIds: number[] = [];
  #rows = new PageBuffer();
  #settledRowBlocks: Uint8Array[] = [];

  constructor(layout: TableLayout) {
    this.#layout = layout;
    this.#heap = new HeapOnNode(
      UNICODE_HEAP_CLIENT_SIGNATURE.tableContext,
      [new Uint8Array(B_TREE_ON_HEAP_HEADER_BYTE_LENGTH), layout.header],
      HEADER_HEAP_ID,
    );
    this.#values = new ValueStore(this.#heap);
  }

  /** Whether the heap has no more room for texts and binaries, only for the row index. */
  get isFullOfValues(): boolean {
    return this.#heap.pageCount > LAST_HEAP_PAGE_FOR_VALUES;
  }

  /** Adds a row with those of the properties that the table has a column for. */
  addRow({ rowId, properties }: TableRow): EitherResult<unknown> {
    const { columns, existenceBitmapOffset, rowByteLength } = this.#layout;
    const row = Buffer.alloc(rowByteLength);
    row.writeUInt32LE(rowId, 0);
    row.writeUInt32LE(ROW_VERSION, 4);
    row.writeUInt8(LEADING_CELLS_EXIST, existenceBitmapOffset);
    for (const property of properties) {
      const column = columns.get(property.propertyId);
      if (!column) continue;
      const written = this.#writeCell(row, column, property);
      if (written.isErr()) return written;
      const byte = existenceBitmapOffset + (column.existenceBit >>> 3);
      row.writeUInt8(row.readUInt8(byte) | (0x80 >>> (column.existenceBit & 7)), byte);
    }

    // A row never crosses the end of a block.
    if (this.#rows.length + rowByteLength > MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH) {
      this.#rows.extend(MAX_UNICODE_DATA_BLOCK_BYTE_LENGTH - this.#rows.length);
      this.#settledRowBlocks.push(this.#rows.finish());
      this.#rows = new PageBuffer();
    }
    this.#rows.append(row);
    this.#rowIds.push(rowId);
    return ok();
  }

  /** Hands over the parts that became settled since the last call. */
  takeSettledBlocks(): SettledTableBlocks {
    const rowBlocks = this.#settledRowBlocks;
    this.#settledRowBlocks = [];
    return { heapPages: this.#heap.takeSettledPages(), rowBlocks };
  }

  /** Ends the table and hands over everything that was not taken yet. */
  finish(): EitherResult<FinishedTable> {
    const rowsId = this.#placeRows();
    if (rowsId.isErr()) return rowsId;
    const rowIndex = encodeUnicodeTableRowIndex(this.#heap, this.#rowIds);
    if (rowIndex.isErr()) return rowIndex;
    this.#heap.getFirstAllocation(ROW_INDEX_HEAP_ID).set(rowIndex.value);
    const header = this.#heap.getFirstAllocation(HEADER_HEAP_ID);
    header.writeUInt32LE(ROW_INDEX_HEAP_ID, ROW_INDEX_REFERENCE_OFFSET);
    header.writeUInt32LE(rowsId.value, ROWS_REFERENCE_OFFSET);
    return ok({
      heapPages: this.#heap.finish(),
      rowBlocks: this.takeSettledBlocks().rowBlocks,
      subnodes: this.#values.subnodes,
    });
  }

  /** Few rows go on a small heap. Others have blocks of their own, and a subnode for these. */
  #placeRows(): EitherResult<number> {
    const rows = this.#rows.finish();
    if (rows.length === 0) return ok(0);
    const rowsByteLength = this.#rowIds.length * this.#layout.rowByteLength;
    if (
      rowsByteLength <= MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH &&
      this.#heap.pageCount < MAXIMUM_HEAP_PAGE_COUNT_WITH_ROWS
    ) {
      return this.#heap.allocate(rows);
    }
    this.#settledRowBlocks.push(rows);
    return ok(ROWS_NODE_ID);
  }

  #writeCell(
    row: Buffer,
    { offset, width }: ColumnLayout,
    property: PropertyRecord,
  ): EitherResult<unknown> {
    switch (property.type) {
      case 'time':
        return encodeTime(property.value).applyOnOk((bytes) => row.set(bytes, offset));
      case 'unicode':
      case 'binary':
        return this.#values.store(property.value).applyOnOk((id) => row.writeUInt32LE(id, offset));
      default:
        return encodeInlineValue(property).applyOnOk((value) =>
          row.writeUIntLE(value, offset, width),
        );
    }
  }
}

/** Encodes a whole table, by default one without rows, as the data of its node. */
export function encodePstTable(
  layout: TableLayout,
  rows: readonly TableRow[] = [],
): EitherResult<EncodedObject> {
  const table = new TableContext(layout);
  for (const row of rows) {
    const added = table.addRow(row);
    if (added.isErr()) return added;
  }
  const finished = table.finish();
  return finished.applyOnOk(({ heapPages, rowBlocks, subnodes }) => ({
    data: joinHeapPages(heapPages),
    subnodes:
      rowBlocks.length === 0
        ? subnodes
        : [...subnodes, { nodeId: ROWS_NODE_ID, data: Buffer.concat(rowBlocks) }],
  }));
}
