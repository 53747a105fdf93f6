import { type EitherResult, ok } from 'corvane-err-utils';
import { LittleEndianBufferWriter } from '../binary/littleEndianBufferWriter.ts';
import { pstWriterError } from '../binary/pstWriterError.ts';
import { sortPositions } from '../ndb/sortPositions.ts';
import { encodeBTreeOnHeapHeader } from './bTreeOnHeap.ts';
import { type HeapOnNode, MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH } from './heapOnNode.ts';

const KEY_BYTE_LENGTH = 4;
const VALUE_BYTE_LENGTH = 4;
const RECORD_BYTE_LENGTH = KEY_BYTE_LENGTH + VALUE_BYTE_LENGTH;
const RECORDS_PER_ALLOCATION = Math.floor(MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH / RECORD_BYTE_LENGTH);

/** Stores the tree that finds the position of a row by its id, and returns the tree's header. */
export function encodeUnicodeTableRowIndex(
  heap: HeapOnNode,
  rowIds: readonly number[],
): EitherResult<Uint8Array> {
  // Two plain lists instead of a record for each row: a folder can have 200,000 rows.
  let values = sortPositions(rowIds);
  let keys = values.map((position) => rowIds[position] ?? 0);
  if (keys.some((key, i) => key === keys[i - 1])) {
    return pstWriterError(
      'PST_WRITER_INVALID_B_TREE_ON_HEAP',
      'Unicode BTH record keys must define a strict order without duplicates',
    );
  }

  let indexLevels = 0;
  while (keys.length > 0) {
    const firstKeys: number[] = [];
    const heapIds: number[] = [];
    for (let start = 0; start < keys.length; start += RECORDS_PER_ALLOCATION) {
      const end = start + RECORDS_PER_ALLOCATION;
      const heapId = heap.allocate(encodeRecords(keys.slice(start, end), values.slice(start, end)));
      if (heapId.isErr()) return heapId;
      firstKeys.push(keys[start] ?? 0);
      heapIds.push(heapId.value);
    }
    keys = firstKeys;
    values = heapIds;
    if (heapIds.length === 1) break;
    indexLevels++;
  }
  return ok(
    encodeBTreeOnHeapHeader({
      keyByteLength: KEY_BYTE_LENGTH,
      valueByteLength: VALUE_BYTE_LENGTH,
      indexLevels,
      rootHeapId: values[0] ?? 0,
    }),
  );
}

/** Each record is a key with its value: a row's position, or the heap id of records below. */
function encodeRecords(keys: readonly number[], values: readonly number[]): Uint8Array {
  const writer = new LittleEndianBufferWriter(keys.length * RECORD_BYTE_LENGTH);
  keys.forEach((key, i) => {
    writer.writeUint32(key);
    writer.writeUint32(values[i] ?? 0);
  });
  return writer.finish();
}
