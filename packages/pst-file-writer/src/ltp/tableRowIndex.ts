import { type EitherResult, ok } from 'corvane-err-utils';
import { pstWriterError } from '../binary/pstWriterError.ts';
import { encodeBTreeOnHeapHeader } from './bTreeOnHeap.ts';
import { type HeapOnNode, MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH } from './heapOnNode.ts';

const KEY_BYTE_LENGTH = 4;
const VALUE_BYTE_LENGTH = 4;
const RECORD_BYTE_LENGTH = KEY_BYTE_LENGTH + VALUE_BYTE_LENGTH;
const RECORDS_PER_ALLOCATION = Math.floor(MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH / RECORD_BYTE_LENGTH);

/** A row's id with its position, or the first id of an allocation with the allocation's heap id. */
interface IndexRecord {
  key: number;
  value: number;
}

/** Stores the tree that finds the position of a row by its id, and gives the tree's header. */
export function encodeUnicodeTableRowIndex(
  heap: HeapOnNode,
  rowIds: readonly number[],
): EitherResult<Uint8Array> {
  let records: IndexRecord[] = rowIds
    .map((key, value) => ({ key, value }))
    .sort((a, b) => a.key - b.key);
  if (records.some(({ key }, position) => key === records[position - 1]?.key)) {
    return pstWriterError(
      'PST_WRITER_INVALID_B_TREE_ON_HEAP',
      'Unicode BTH record keys must define a strict order without duplicates',
    );
  }
  let indexLevels = 0;
  while (records.length > 0) {
    const parents: IndexRecord[] = [];
    for (let start = 0; start < records.length; start += RECORDS_PER_ALLOCATION) {
      const group = records.slice(start, start + RECORDS_PER_ALLOCATION);
      const heapId = heap.allocate(encodeRecords(group));
      if (heapId.isErr()) return heapId;
      parents.push({ key: group[0]?.key ?? 0, value: heapId.value });
    }
    records = parents;
    if (parents.length === 1) break;
    indexLevels++;
  }
  return ok(
    encodeBTreeOnHeapHeader({
      keyByteLength: KEY_BYTE_LENGTH,
      valueByteLength: VALUE_BYTE_LENGTH,
      indexLevels,
      rootHeapId: records[0]?.value ?? 0,
    }),
  );
}

function encodeRecords(records: readonly IndexRecord[]): Uint8Array {
  const bytes = Buffer.allocUnsafe(records.length * RECORD_BYTE_LENGTH);
  records.forEach(({ key, value }, position) => {
    bytes.writeUInt32LE(key, position * RECORD_BYTE_LENGTH);
    bytes.writeUInt32LE(value, position * RECORD_BYTE_LENGTH + KEY_BYTE_LENGTH);
  });
  return bytes;
}
