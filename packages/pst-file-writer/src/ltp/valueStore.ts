import { type EitherResult, ok } from 'corvane-err-utils';
import { getStoredByteLength } from '../binary/pageBuffer.ts';
import type { AttachmentSource } from '../ndb/attachmentSource.ts';
import type { Subnode } from '../ndb/subnodeTreeWriter.ts';
import { encodeText } from './encodeText.ts';
import { type HeapOnNode, MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH } from './heapOnNode.ts';
import { validateStringCharacters } from './pstString.ts';

/** The subnode of a table's rows; the subnodes of long values follow it. */
export const ROWS_NODE_ID = 0x3f;
const NODE_ID_STEP = 0x20;

/** Keeps the values that do not fit their record: short ones on the heap, others in subnodes. */
export class ValueStore {
  readonly subnodes: Subnode[] = [];
  readonly #heap: HeapOnNode;

  constructor(heap: HeapOnNode) {
    this.#heap = heap;
  }

  /** Stores a value and returns the id that its record refers to; an empty value needs none. */
  store(value: string | Uint8Array | AttachmentSource): EitherResult<number> {
    const checked = typeof value === 'string' ? validateStringCharacters(value, true) : ok();
    if (checked.isErr()) return checked;
    const byteLength = getStoredByteLength(value);
    if (byteLength === 0) return ok(0);
    const isAtHand = typeof value === 'string' || value instanceof Uint8Array;
    if (isAtHand && byteLength <= MAXIMUM_HEAP_ALLOCATION_BYTE_LENGTH) {
      return this.#heap.allocate(value);
    }
    const nodeId = ROWS_NODE_ID + (this.subnodes.length + 1) * NODE_ID_STEP;
    const data = typeof value === 'string' ? encodeText(value, 'utf16le') : value;
    this.subnodes.push({ nodeId, data });
    return ok(nodeId);
  }
}
