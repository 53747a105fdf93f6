/*
 * Sorts an object's properties by id and writes an eight-byte record for each: id, type code and
 * four bytes for the value. Short values go straight into those four bytes; texts, binaries and
 * times go through the value store, and the record keeps the id that it returns. The heap starts
 * with the tree header and room for the records, since storing values adds to it; the filled
 * records are put in place just before the heap is finished.
 */
import { type EitherResult, ok } from 'corvane-err-utils';
import { pstWriterError } from '../binary/pstWriterError.ts';
import type { Subnode } from '../ndb/subnodeTreeWriter.ts';
import { encodeBTreeOnHeapHeader } from './bTreeOnHeap.ts';
import {
  HeapOnNode,
  joinHeapPages,
  MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH,
  UNICODE_HEAP_CLIENT_SIGNATURE,
} from './heapOnNode.ts';
import { encodeInlineValue, encodeTime, requireIntegerInRange } from './inlineValue.ts';
import { type PropertyRecord, PST_PROPERTY_TYPE } from './property.ts';
import { ValueStore } from './valueStore.ts';

const KEY_BYTE_LENGTH = 2;
const VALUE_BYTE_LENGTH = 6;
const RECORD_BYTE_LENGTH = KEY_BYTE_LENGTH + VALUE_BYTE_LENGTH;
/** All records stand in one allocation. */
const MAXIMUM_PROPERTY_COUNT = Math.floor(MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH / RECORD_BYTE_LENGTH);
/**
 * These ids stand for the first and the second allocation, so they hold only while the heap is
 * given the header before the records.
 */
const HEADER_HEAP_ID = 0x20;
const RECORDS_HEAP_ID = 0x40;
const TREE = { keyByteLength: KEY_BYTE_LENGTH, valueByteLength: VALUE_BYTE_LENGTH, indexLevels: 0 };
const HEADER = encodeBTreeOnHeapHeader({ ...TREE, rootHeapId: RECORDS_HEAP_ID });
const EMPTY_HEADER = encodeBTreeOnHeapHeader({ ...TREE, rootHeapId: 0 });
const MAXIMUM_PROPERTY_ID = 0xffff;

/** What a node stores: its data, and subnodes for what is too long for the data's heap. */
export interface EncodedObject {
  data: Uint8Array;
  subnodes: Subnode[];
}

/** Encodes the properties of one object, given in any order, as the data of its node. */
export function encodeUnicodePropertyContext(
  properties: readonly PropertyRecord[],
): EitherResult<EncodedObject> {
  if (properties.length > MAXIMUM_PROPERTY_COUNT) {
    return invalid(`A property context holds at most ${MAXIMUM_PROPERTY_COUNT} properties`);
  }
  const records = Buffer.alloc(properties.length * RECORD_BYTE_LENGTH);
  const heap = new HeapOnNode(
    UNICODE_HEAP_CLIENT_SIGNATURE.propertyContext,
    properties.length === 0 ? [EMPTY_HEADER] : [HEADER, records],
    HEADER_HEAP_ID,
  );
  const values = new ValueStore(heap);
  let place = 0;
  // Lower than any valid id, so the first property never counts as a repeat.
  let previousId = -1;
  // Sorting brings equal ids together, so a comparison with the previous id finds every repeat;
  // toSorted leaves the caller's list unchanged.
  for (const property of properties.toSorted((a, b) => a.propertyId - b.propertyId)) {
    const id = requireIntegerInRange(property.propertyId, 0, MAXIMUM_PROPERTY_ID, 'Property ID');
    if (id.isErr()) return id;
    if (property.propertyId === previousId) {
      return invalid(`Property ${property.propertyId} stands twice in one property context`);
    }
    const value = encodeRecordValue(property, values);
    if (value.isErr()) return value;
    records.writeUInt16LE(property.propertyId, place);
    records.writeUInt16LE(PST_PROPERTY_TYPE[property.type], place + 2);
    records.writeUInt32LE(value.value, place + 4);
    place += RECORD_BYTE_LENGTH;
    previousId = property.propertyId;
  }
  // The heap was given the records while they were all zeros, so the filled ones must go in before
  // it is finished. An empty context has no second allocation to fill.
  if (properties.length > 0) heap.getFirstAllocation(RECORDS_HEAP_ID).set(records);
  return ok({ data: joinHeapPages(heap.finish()), subnodes: values.subnodes });
}

/** The four bytes of a record: the value itself, or the id under which it is stored. */
function encodeRecordValue(property: PropertyRecord, values: ValueStore): EitherResult<number> {
  switch (property.type) {
    case 'unicode':
    case 'binary':
      return values.store(property.value);
    // A time takes eight bytes, twice what a record has for its value.
    case 'time': {
      const time = encodeTime(property.value);
      return time.isErr() ? time : values.store(time.value);
    }
    default:
      return encodeInlineValue(property);
  }
}

function invalid(reason: string) {
  return pstWriterError('PST_WRITER_INVALID_PROPERTY_CONTEXT', reason);
}
