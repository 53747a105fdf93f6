import { decodeText } from './codePages.ts';
import type { Heap } from './Heap.ts';
import { check } from './PstFormatError.ts';

export const PropertyType = { Object: 0x0d, String8: 0x1e, String: 0x1f, Binary: 0x102 };

/** `value` is the number itself for small types, and the id of the value for all others. */
export interface Cell {
  type: number;
  value: number;
}

/** About what a cell takes in memory. */
export const CELL_COST = 64;

const PROPERTY_CONTEXT_SIGNATURE = 0xbc;
const MAX_INDEX_LEVELS = 3;
const FILE_TIME_EPOCH_MS = Date.UTC(1601, 0, 1);
const LAST_VALID_TIME_MS = Date.UTC(4500, 0, 1);

/** The properties of a folder, a message, an attachment or a row of a table. */
export class Properties {
  readonly heap: Heap;
  /** The code page of strings that are not stored as UTF-16. */
  codePage: number | undefined;
  readonly #cells: ReadonlyMap<number, Cell>;

  constructor(heap: Heap, cells: ReadonlyMap<number, Cell>, codePage?: number) {
    this.heap = heap;
    this.#cells = cells;
    this.codePage = codePage;
  }

  getCell(id: number): Cell | undefined {
    return this.#cells.get(id);
  }

  getNumber(id: number): number | undefined {
    return this.#cells.get(id)?.value;
  }

  getBytes(id: number): Buffer | undefined {
    const cell = this.#cells.get(id);
    return cell && this.heap.readValue(cell.value);
  }

  /** An absent string is empty. */
  getString(id: number, codePage = this.codePage): string {
    const bytes = this.getBytes(id);
    if (!bytes) return '';
    const isUtf16 = this.#cells.get(id)?.type === PropertyType.String;
    const text = isUtf16 ? bytes.toString('utf16le') : decodeText(bytes, codePage);
    return text.includes('\0') ? text.replaceAll('\0', '') : text;
  }

  /** Mail programs write zero, or a date in the year 4501, for "no date". */
  getDate(id: number): Date | undefined {
    const bytes = this.getBytes(id);
    if (bytes?.length !== 8) return undefined;
    const time = Number(bytes.readBigUInt64LE(0) / 10_000n) + FILE_TIME_EPOCH_MS;
    return time > FILE_TIME_EPOCH_MS && time < LAST_VALID_TIME_MS ? new Date(time) : undefined;
  }
}

/** Reads the properties of a node, which are stored as a B-tree in its heap. */
export function readProperties(heap: Heap, codePage?: number): Properties {
  const cells = new Map<number, Cell>();
  const visited = new Set<number>();

  function visit(heapId: number, level: number): void {
    check(level <= MAX_INDEX_LEVELS && !visited.has(heapId), 'A list of properties has a loop');
    visited.add(heapId);
    const records = heap.getItem(heapId);
    for (let offset = 0; offset < records.length; offset += level > 0 ? 6 : 8) {
      heap.database.budget.spend(CELL_COST);
      if (level > 0) visit(records.readUInt32LE(offset + 2), level - 1);
      else {
        cells.set(records.readUInt16LE(offset), {
          type: records.readUInt16LE(offset + 2),
          value: records.readUInt32LE(offset + 4),
        });
      }
    }
  }

  const header = heap.getRoot(PROPERTY_CONTEXT_SIGNATURE);
  visit(header.readUInt32LE(4), header.readUInt8(3));
  return new Properties(heap, cells, codePage);
}
