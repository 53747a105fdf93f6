/*
 * Checks the property lists and tables inside the nodes of a PST file. checkAll walks each node
 * with its subnodes and lets a Heap decode those whose first block is marked as one of the two
 * kinds; it then compares the folders' tables with the nodes below them. A Heap is made afresh for
 * each reading, because it remembers which allocations it has handed out. Broken rules are pushed
 * to the problems of the file and reading goes on, while an allocation that does not exist throws.
 */
import type { NdbChecker, StoredNode } from './ndbChecker.ts';

const BLOCK_DATA = 8176;
/**
 * The least free bytes that a heap page must have at each fill level from 0 to 15: level 2, for
 * example, promises at least 2048.
 */
const LEAST_FREE = [3584, 2560, 2048, 1792, 1536, 1280, 1024, 768, 512, 256, 128, 64, 32, 16, 8, 0];
const IN_RECORD_TYPES = [0x02, 0x03, 0x04, 0x0a, 0x0b];
/**
 * The three added types take eight bytes. A table cell can be that wide, but a property record has
 * room for four and refers to them.
 */
const IN_CELL_TYPES = [...IN_RECORD_TYPES, 0x05, 0x14, 0x40];

/** The raw value of each property, under its id. */
export type Properties = Map<number, Buffer>;

/**
 * Reads the objects of a PST file (property lists and tables) by the published format and notes
 * the rules that they break in the problems of the file.
 */
export class ObjectChecker {
  readonly #file: NdbChecker;
  readonly #nodesByParent: Map<number, [number, StoredNode][]>;

  constructor(file: NdbChecker) {
    this.#file = file;
    this.#nodesByParent = Map.groupBy(file.nodes, ([, { parentNodeId }]) => parentNodeId);
  }

  /** Reads every object of the file and compares the folders' tables with what they list. */
  checkAll(): this {
    for (const [nodeId, node] of this.#file.nodes) this.#checkNode(`${nodeId}`, node);
    for (const nodeId of this.#file.nodes.keys()) {
      if (nodeId % 32 !== 2) continue;
      // The ids of the tables follow from the folder's own: folder 290 (290 % 32 = 2) lists its
      // subfolders in table 301 and its mails in table 302.
      this.#checkList(nodeId, nodeId + 0x0b, [2, 3]);
      this.#checkList(nodeId, nodeId + 0x0c, [4]);
    }
    return this;
  }

  properties(node: StoredNode): Properties {
    return new Heap(this.#file, node).properties();
  }

  table(node: StoredNode): Map<number, Properties> {
    return new Heap(this.#file, node).table();
  }

  #checkNode(name: string, node: StoredNode): void {
    const [first] = this.#file.dataBlocks(node.dataBlockId);
    // Bytes 2 and 3 of the first block tell the kind of heap. A node with neither mark is not
    // decoded, but its subnodes are still visited.
    if (first?.[2] === 0xec && first[3] === 0xbc) this.properties(node);
    if (first?.[2] === 0xec && first[3] === 0x7c) this.table(node);
    for (const [id, subnode] of this.#file.subnodes(node.subnodeBlockId)) {
      if (id % 32 !== 0x1f) this.#checkNode(`${name}/${id}`, subnode);
    }
  }

  /** A folder's table must list exactly the nodes that have it as parent, with their own values. */
  #checkList(folderId: number, tableId: number, types: readonly number[]): void {
    const tableNode = this.#file.nodes.get(tableId);
    if (!tableNode) {
      this.#file.problems.push(`folder ${folderId} lacks the table ${tableId}`);
      return;
    }
    const listed = this.table(tableNode);
    // A folder that is its own parent is no row of its own table.
    const children = (this.#nodesByParent.get(folderId) ?? []).filter(
      ([id]) => id !== folderId && types.includes(id % 32),
    );
    if (children.length !== listed.size) {
      this.#file.problems.push(`table ${tableId} lists ${listed.size} of ${children.length}`);
    }
    for (const [id, node] of children) {
      const row = listed.get(id);
      const own = this.properties(node);
      for (const [propertyId, value] of row ?? []) {
        const expected = own.get(propertyId);
        // A cell may be narrower than the four bytes that a property record keeps, so only the
        // length of the cell is compared: the cell 01 matches 01 00 00 00. Properties that the
        // node itself lacks are passed over.
        if (expected && !expected.subarray(0, value.length).equals(value)) {
          this.#file.problems.push(`table ${tableId}, row ${id}: property ${propertyId} differs`);
        }
      }
    }
  }
}

class Heap {
  readonly #file: NdbChecker;
  readonly #blocks: Buffer[];
  readonly #subnodes: Map<number, StoredNode>;
  readonly #ends: number[][];
  readonly #taken = new Set<number>();

  constructor(file: NdbChecker, node: StoredNode) {
    this.#file = file;
    this.#blocks = file.dataBlocks(node.dataBlockId);
    this.#subnodes = file.subnodes(node.subnodeBlockId);
    // The page maps need #blocks, and the fill levels need the ends found here, so this order is
    // fixed.
    this.#ends = this.#blocks.map((block, index) => this.#readPageMap(block, index));
    this.#checkFillLevels();
  }

  /**
   * Each leaf record holds the property id in bytes 0 and 1, the type in bytes 2 and 3, and then
   * either the value or a reference that #value follows.
   */
  properties(): Properties {
    const found: Properties = new Map();
    for (const record of this.#records(this.#rootId)) {
      const type = record.readUInt16LE(2);
      const value = record.subarray(4);
      found.set(
        record.readUInt16LE(0),
        IN_RECORD_TYPES.includes(type) ? value : this.#value(value),
      );
    }
    return found;
  }

  /**
   * Goes through the index tree, which maps row ids to positions, and keys the rows by their id.
   */
  table(): Map<number, Properties> {
    const header = this.#allocation(this.#rootId);
    const rowLength = header.readUInt16LE(8);
    const rowBlocks = this.#rowBlocks(header.readUInt32LE(14));
    // No row crosses a block. With rows of 100 bytes a block takes 81, so position 200 is in block
    // 2 at byte (200 % 81) * 100 = 3800.
    const rowsPerBlock = Math.floor(BLOCK_DATA / rowLength);
    rowBlocks.slice(0, -1).forEach((block) => {
      this.#expect(block.length === BLOCK_DATA, `a block of rows has ${block.length} bytes`);
    });

    const found = new Map<number, Properties>();
    const positions = new Set<number>();
    for (const record of this.#records(header.readUInt32LE(10))) {
      const rowId = record.readUInt32LE(0);
      const position = record.readUInt32LE(4);
      positions.add(position);
      const start = (position % rowsPerBlock) * rowLength;
      const block = rowBlocks[Math.floor(position / rowsPerBlock)] ?? Buffer.alloc(0);
      const row = block.subarray(start, start + rowLength);
      this.#expect(row.length === rowLength, `row ${rowId} lies outside the rows`);
      this.#expect(row.readUInt32LE(0) === rowId, `row ${rowId} has another id`);
      found.set(rowId, this.#cells(header, row));
    }
    this.#expect(positions.size === found.size, 'two rows share a position');
    return found;
  }

  /**
   * The rows are absent (id 0), in one heap allocation (a multiple of 32) or in a subnode, whose
   * blocks must stay separate for the arithmetic in table().
   */
  #rowBlocks(rowsId: number): Buffer[] {
    if (rowsId === 0) return [];
    if (rowsId % 32 === 0) return [this.#allocation(rowsId)];
    return this.#file.dataBlocks(this.#subnodes.get(rowsId)?.dataBlockId ?? 0);
  }

  get #rootId(): number {
    return this.#blocks[0]?.readUInt32LE(4) ?? 0;
  }

  #cells(header: Buffer, row: Buffer): Properties {
    const cells: Properties = new Map();
    let previousTag = 0;
    for (let i = 0; i < (header[1] ?? 0); i++) {
      // Column descriptions of eight bytes start at byte 22: the tag, the cell's offset in the
      // row, its width and the number of its existence bit.
      const column = header.subarray(22 + 8 * i);
      const tag = column.readUInt32LE(0);
      this.#expect(tag > previousTag, `column ${tag} is out of order`);
      previousTag = tag;
      const offset = column.readUInt16LE(4);
      const [width = 0, bit = 0] = column.subarray(6);
      // Bits count from the top of each byte: bit 10 is in byte 1 under the mask 0x80 >>> 2 =
      // 0x20.
      const exists = (row[header.readUInt16LE(6) + (bit >>> 3)] ?? 0) & (0x80 >>> (bit & 7));
      if (!exists) continue;
      const cell = row.subarray(offset, offset + width);
      // The tag 0x3001001f splits into property 0x3001 and type 0x1f.
      cells.set(tag >>> 16, IN_CELL_TYPES.includes(tag & 0xffff) ? cell : this.#value(cell));
    }
    return cells;
  }

  /** The records of a tree on the heap, in order. */
  #records(headerId: number): Buffer[] {
    const header = this.#allocation(headerId);
    const [type, keyLength = 0, valueLength = 0, levels = 0] = header;
    this.#expect(type === 0xb5, `allocation ${headerId} starts no tree`);
    const records: Buffer[] = [];
    const visit = (heapId: number, level: number) => {
      const allocation = this.#allocation(heapId);
      // Leaf records carry a key and a value, those above them a key and the four-byte id of the
      // allocation below.
      const recordLength = keyLength + (level === 0 ? valueLength : 4);
      this.#expect(allocation.length % recordLength === 0, `tree ${headerId} has a broken record`);
      for (let start = 0; start < allocation.length; start += recordLength) {
        const record = allocation.subarray(start, start + recordLength);
        if (level === 0) records.push(record);
        else visit(record.readUInt32LE(keyLength), level - 1);
      }
    };
    const rootId = header.readUInt32LE(4);
    if (rootId !== 0) visit(rootId, levels);
    const keys = records.map((record) => record.readUIntLE(0, keyLength));
    this.#expect(
      keys.every((key, i) => i === 0 || key > (keys[i - 1] ?? 0)),
      `tree ${headerId} is out of order`,
    );
    return records;
  }

  /**
   * Follows a reference: 0 stands for an empty value, a multiple of 32 for a heap allocation and
   * anything else for a subnode.
   */
  #value(reference: Buffer): Buffer {
    const id = reference.readUInt32LE(0);
    if (id === 0) return Buffer.alloc(0);
    if (id % 32 === 0) return this.#allocation(id);
    const subnode = this.#subnodes.get(id);
    this.#expect(subnode !== undefined, `there is no subnode ${id}`);
    return Buffer.concat(this.#file.dataBlocks(subnode?.dataBlockId ?? 0));
  }

  /**
   * Splits an id into page and index, counted from 1: 0x20040 is allocation 2 of page 2 and runs
   * from ends[1] to ends[2]. An id may be asked for once per Heap, which reveals two references to
   * the same bytes.
   */
  #allocation(heapId: number): Buffer {
    this.#expect(!this.#taken.has(heapId), `allocation ${heapId} is used twice`);
    this.#taken.add(heapId);
    const page = Math.floor(heapId / 0x10000);
    const index = (heapId % 0x10000) / 0x20;
    const ends = this.#ends[page] ?? [];
    const block = this.#blocks[page];
    if (!block || index < 1 || index >= ends.length) {
      throw new Error(`There is no allocation ${heapId}`);
    }
    return block.subarray(ends[index - 1], ends[index]);
  }

  #readPageMap(block: Buffer, index: number): number[] {
    const headerLength = index === 0 ? 12 : index % 128 === 8 ? 66 : 2;
    const place = block.readUInt16LE(0);
    const count = block.readUInt16LE(place);
    const ends = Array.from({ length: count + 1 }, (_, i) => block.readUInt16LE(place + 4 + 2 * i));
    // The map starts right after the last allocation, on an even byte. On page 0, allocations of 8
    // and 5 bytes give the ends 12, 20 and 25, and the map at 26.
    const isSound =
      place % 2 === 0 &&
      ends[0] === headerLength &&
      ends.every((end, i) => end >= (ends[i - 1] ?? 0)) &&
      Math.ceil((ends[count] ?? 0) / 2) * 2 === place;
    this.#expect(isSound, `the page map of heap page ${index} is broken`);
    const isLast = index === this.#blocks.length - 1;
    this.#expect(isLast || block.length === BLOCK_DATA, `heap page ${index} is too short`);
    return ends;
  }

  /** A page may be called fuller than it is, but not emptier. */
  #checkFillLevels(): void {
    this.#blocks.forEach((block, index) => {
      // Some pages carry the levels of those after them, two to a byte with the even one in the
      // low half. Page 11 is described by page 8, in the high half of byte 2 + 1 = 3.
      const carrier = index < 8 ? 0 : index - ((index - 8) % 128);
      const place = (index < 8 ? 8 : 2) + Math.floor((index - carrier) / 2);
      const levels = this.#blocks[carrier]?.[place] ?? 0;
      const level = (index - carrier) % 2 === 0 ? levels % 16 : levels >>> 4;
      const mapEnd = block.readUInt16LE(0) + 4 + 2 * (this.#ends[index]?.length ?? 0);
      const free = BLOCK_DATA - mapEnd;
      this.#expect(free >= (LEAST_FREE[level] ?? 0), `heap page ${index} promises room`);
    });
  }

  #expect(condition: boolean, problem: string): void {
    if (!condition) this.#file.problems.push(problem);
  }
}
