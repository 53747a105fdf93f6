/*
 * Opens a PST file, checks its header and loads the block and node trees into maps while it is
 * constructed. The full check then visits blocks, counts references from the nodes down, and
 * compares the allocation maps with the slots found in use. Pages and blocks mark their slots as
 * they are visited, so the maps can only be judged last. Broken rules are collected as texts and
 * reading goes on, but a reference to an unknown block throws. Callers can also follow the loaded
 * ids to the decoded data and subnodes.
 */
import { closeSync, fstatSync, openSync, readSync } from 'node:fs';
import { crc32 } from 'node:zlib';
import { PST_PERMUTATIVE_ENCODE_TABLE } from '../src/ndb/permutativeEncoding.ts';

/**
 * The range that one allocation map covers: 496 bytes × 8 bits × 64 bytes per slot = 253,952
 * bytes.
 */
const STRETCH = 253_952;
const FIRST_MAP = 0x4400;
const decodeTable = new Uint8Array(256);
// Inverts the encoding table: the value stored for a byte becomes the index under which that byte
// is found.
PST_PERMUTATIVE_ENCODE_TABLE.forEach((stored, byte) => {
  decodeTable[stored] = byte;
});

export interface BlockEntry {
  fileOffset: number;
  byteLength: number;
  /**
   * One more than the number of references that the nodes and trees hold, so a block used once
   * says 2.
   */
  referenceCount: number;
}

export interface StoredNode {
  dataBlockId: number;
  subnodeBlockId: number;
  parentNodeId: number;
}

/**
 * Reads a PST file by the published format, without the writer's code, and notes every rule that
 * the file breaks in `problems`.
 */
export class NdbChecker {
  readonly problems: string[] = [];
  readonly nodes = new Map<number, StoredNode>();
  readonly blocks = new Map<number, BlockEntry>();
  readonly #descriptor: number;
  readonly #byteLength: number;
  readonly #header: Buffer;
  /**
   * One bit per 64-byte slot counted from the first map, highest bit first, which is the layout of
   * the allocation maps it is compared with.
   */
  readonly #usedSlots: Uint8Array;
  readonly #references = new Map<number, number>();

  constructor(path: string) {
    this.#descriptor = openSync(path, 'r');
    this.#byteLength = fstatSync(this.#descriptor).size;
    // Has to come before the trees, whose root positions stand in the header.
    this.#header = this.#read(0, 564);
    this.#usedSlots = new Uint8Array(Math.ceil(this.#byteLength / 64 / 8) + 1);
    this.#checkHeader();
    const blockRoot = this.#readTree(0x80, 240, 24, (entry) => {
      this.blocks.set(uint64(entry, 0), {
        fileOffset: uint64(entry, 8),
        byteLength: entry.readUInt16LE(16),
        referenceCount: entry.readUInt16LE(18),
      });
    });
    const nodeRoot = this.#readTree(0x81, 224, 32, (entry) => {
      this.nodes.set(uint64(entry, 0), {
        dataBlockId: uint64(entry, 8),
        subnodeBlockId: uint64(entry, 16),
        parentNodeId: entry.readUInt32LE(24),
      });
    });
    const nextPageId = uint64(this.#header, 32);
    this.#expect(Math.max(blockRoot, nodeRoot) < nextPageId, 'next page id is in use');
  }

  close(): void {
    closeSync(this.#descriptor);
  }

  /** Checks every block, that each is referred to as often as it says, and the allocation maps. */
  checkAll(): this {
    // Runs once per checker, since a second pass would find every block's slots taken already.
    // References must be complete before the counts are compared.
    for (const [blockId, block] of this.blocks) this.#checkBlock(blockId, block);
    for (const [nodeId, node] of this.nodes) this.#countNode(nodeId, node);
    for (const [blockId, { referenceCount }] of this.blocks) {
      const references = this.#references.get(blockId) ?? 0;
      this.#expect(references > 0, `block ${blockId} belongs to no node`);
      this.#expect(referenceCount === references + 1, `block ${blockId} counts ${referenceCount}`);
    }
    this.#checkMaps();
    return this;
  }

  /** The data blocks below a block id, decoded. */
  dataBlocks(blockId: number): Buffer[] {
    if (blockId === 0) return [];
    const content = this.#readBlock(blockId);
    // An id divisible by 4 names plain data; other ids lead to a block that lists children.
    if (blockId % 4 === 0) return [content];
    const blocks = childIds(content).flatMap((child) => this.dataBlocks(child));
    const total = blocks.reduce((sum, block) => sum + block.length, 0);
    this.#expect(content[0] === 1, `data tree ${blockId} has type ${content[0]}`);
    this.#expect(total === content.readUInt32LE(4), `data tree ${blockId} counts its bytes wrong`);
    return blocks;
  }

  subnodes(blockId: number): Map<number, StoredNode> {
    const found = new Map<number, StoredNode>();
    if (blockId === 0) return found;
    const content = this.#readBlock(blockId);
    this.#expect(content[0] === 2, `subnode tree ${blockId} has type ${content[0]}`);
    const isLeaf = content[1] === 0;
    // A leaf entry holds a node id, a data block and a subnode block; an upper entry holds only a
    // node id and the block below.
    const entryLength = isLeaf ? 24 : 16;
    let previous = 0;
    for (let i = 0; i < content.readUInt16LE(2); i++) {
      const start = 8 + i * entryLength;
      const nodeId = content.readUInt32LE(start);
      this.#expect(nodeId > previous, `subnode ${nodeId} is out of order`);
      previous = nodeId;
      if (isLeaf) {
        const dataBlockId = uint64(content, start + 8);
        const subnodeBlockId = uint64(content, start + 16);
        found.set(nodeId, { dataBlockId, subnodeBlockId, parentNodeId: 0 });
      } else {
        const below = this.subnodes(uint64(content, start + 8));
        // A map keeps insertion order, so its first key is the lowest id of the group when the
        // group is in order. An empty group is reported as well.
        this.#expect(below.keys().next().value === nodeId, `subnode group ${nodeId} is misnamed`);
        for (const [id, subnode] of below) found.set(id, subnode);
      }
    }
    return found;
  }

  #checkHeader(): void {
    const header = this.#header;
    this.#expect(header.toString('latin1', 0, 4) === '!BDN', 'no magic number');
    this.#expect(
      header.readUInt32LE(4) === crc(header.subarray(8, 479)),
      'partial header checksum',
    );
    this.#expect(header.readUInt32LE(524) === crc(header.subarray(8, 524)), 'full header checksum');
    this.#expect(header.readUInt16LE(10) === 23, 'not the Unicode format');
    this.#expect(uint64(header, 184) === this.#byteLength, 'file length in the header');
    this.#expect(uint64(header, 192) === this.#byteLength - STRETCH, 'last allocation map');
    this.#expect(header[248] === 2, 'allocation maps not marked as valid');
  }

  /** Walks one of the two trees and returns its highest page id. */
  #readTree(
    type: number,
    rootReference: number,
    leafEntryLength: number,
    addEntry: (entry: Buffer) => void,
  ): number {
    let highestPageId = 0;
    // Shared by all leaves of the tree, so that the order is also checked from one page to the
    // next.
    let lastKey = 0;
    const visit = (pageId: number, fileOffset: number, parentLevel?: number, key?: number) => {
      highestPageId = Math.max(highestPageId, pageId);
      const page = this.#readPage(fileOffset, type, pageId);
      this.#use(fileOffset, 512);
      const [count = 0, capacity = 0, entryLength = 0, level = 0] = page.subarray(488, 492);
      const where = `page at ${fileOffset}`;
      // The root has no parent and skips this; below a page of level 2 only level 1 is right.
      this.#expect(parentLevel === undefined || level === parentLevel - 1, `${where}: level`);
      this.#expect(entryLength === (level === 0 ? leafEntryLength : 24), `${where}: entry length`);
      // The capacity is 488 / 24 = 20 entries, or 488 / 32 = 15 in the leaves of the node tree.
      this.#expect(
        capacity === Math.floor(488 / entryLength) && count <= capacity,
        `${where}: size`,
      );
      this.#expect(key === undefined || uint64(page, 0) === key, `${where}: first key`);
      for (let i = 0; i < count; i++) {
        const entry = page.subarray(i * entryLength, (i + 1) * entryLength);
        if (level > 0) {
          visit(uint64(entry, 8), uint64(entry, 16), level, uint64(entry, 0));
          continue;
        }
        this.#expect(uint64(entry, 0) > lastKey, `${where}: keys out of order`);
        lastKey = uint64(entry, 0);
        addEntry(entry);
      }
    };
    // A reference is a page id followed by a file offset: for 240, the id stands at 232 and the
    // offset at 240.
    visit(uint64(this.#header, rootReference - 8), uint64(this.#header, rootReference));
    return highestPageId;
  }

  #readPage(fileOffset: number, type: number, pageId: number): Buffer {
    const page = this.#read(fileOffset, 512);
    const where = `page at ${fileOffset}`;
    this.#expect(page[496] === type && page[497] === type, `${where}: type`);
    this.#expect(page.readUInt32LE(500) === crc(page.subarray(0, 496)), `${where}: checksum`);
    this.#expect(uint64(page, 504) === pageId, `${where}: id`);
    this.#expect(page.readUInt16LE(498) === signature(fileOffset, pageId), `${where}: signature`);
    return page;
  }

  #checkBlock(blockId: number, { fileOffset, byteLength }: BlockEntry): void {
    // The 16-byte trailer closes the last slot: 48 bytes of data fill one slot of 64, while 49
    // need 128.
    const allocated = Math.ceil((byteLength + 16) / 64) * 64;
    this.#use(fileOffset, allocated);
    const block = this.#read(fileOffset, allocated);
    const trailer = block.subarray(allocated - 16);
    const where = `block ${blockId}`;
    this.#expect(fileOffset % 64 === 0, `${where}: place`);
    this.#expect(trailer.readUInt16LE(0) === byteLength, `${where}: length`);
    this.#expect(trailer.readUInt16LE(2) === signature(fileOffset, blockId), `${where}: signature`);
    this.#expect(
      trailer.readUInt32LE(4) === crc(block.subarray(0, byteLength)),
      `${where}: checksum`,
    );
    this.#expect(uint64(trailer, 8) === blockId, `${where}: id`);
    this.#expect(blockId < uint64(this.#header, 516), `${where}: id still to be given out`);
  }

  #countNode(nodeId: number, node: StoredNode): void {
    // The header keeps the highest index given out for each type. Node 0x8082 has type 2 and index
    // 1,028, which is compared with the number at 44 + 8 = 52.
    const highestIndex = this.#header.readUInt32LE(44 + 4 * (nodeId % 32));
    this.#expect(nodeId >>> 5 <= highestIndex, `node ${nodeId}: id still to be given out`);
    this.#countTree(node.dataBlockId);
    // Goes into the subnodes only at the first reference to their tree, as a shared tree holds its
    // own references just once.
    if (!this.#countTree(node.subnodeBlockId)) return;
    for (const [id, subnode] of this.subnodes(node.subnodeBlockId)) this.#countNode(id, subnode);
  }

  /** Counts a reference to a block, and the ones below it when it is the first; tells whether. */
  #countTree(blockId: number): boolean {
    if (blockId === 0) return false;
    const references = (this.#references.get(blockId) ?? 0) + 1;
    this.#references.set(blockId, references);
    if (references > 1) return false;
    if (blockId % 4 === 0) return true;
    const content = this.#readBlock(blockId);
    if (content[0] === 1) for (const child of childIds(content)) this.#countTree(child);
    else if (content[1] === 1) {
      // Only upper subnode blocks are followed here; the entries of a leaf are nodes, which
      // #countNode visits.
      for (let i = 0; i < content.readUInt16LE(2); i++)
        this.#countTree(uint64(content, 16 + 16 * i));
    }
    return true;
  }

  #checkMaps(): void {
    const full = Buffer.alloc(496, 0xff);
    const freeSlots: number[] = [];
    const longestRuns: number[] = [];
    const freeMaps: { index: number; page: Buffer }[] = [];
    const count = (this.#byteLength - FIRST_MAP) / STRETCH;
    for (let index = 0; index < count; index++) {
      const start = FIRST_MAP + index * STRETCH;
      // Map pages use their own file offset as page id. Each is marked as used before the expected
      // bits are read, because a map also covers itself.
      const mapPage = (place: number, type: number) => {
        this.#use(start + place, 512);
        return this.#readPage(start + place, type, start + place).subarray(0, 496);
      };
      const map = mapPage(0, 0x84);
      if (index % 8 === 0) this.#expect(mapPage(512, 0x83).equals(full), `page map ${index}`);
      if (index >= 128 && (index - 128) % 496 === 0) {
        freeMaps.push({ index, page: mapPage(1024, 0x82) });
      }
      if (index >= 8192 && (index - 8192) % 31_744 === 0) {
        this.#expect(mapPage(1024, 0x85).equals(full), `free page map ${index}`);
      }
      const expected = this.#usedSlots.subarray(index * 496, (index + 1) * 496);
      this.#expect(map.equals(expected), `allocation map ${index} differs from what is in use`);
      // Each run of zeros is a stretch of free slots, and it may cross byte borders: 0xf0 followed
      // by 0x0f gives one run of 8.
      const runs = bits(expected).match(/0+/g) ?? [];
      freeSlots.push(runs.reduce((sum, run) => sum + run.length, 0));
      // Capped at 255 because a free map keeps one byte per allocation map.
      longestRuns.push(Math.min(255, Math.max(0, ...runs.map((run) => run.length))));
    }
    const free = freeSlots.reduce((sum, slots) => sum + slots, 0) * 64;
    this.#expect(uint64(this.#header, 200) === free, 'free bytes in the header');
    // Waits for the loop to end, since a free map describes up to 496 allocation maps from its own
    // index on. Places past the last one stay zero.
    for (const { index, page } of freeMaps) {
      const expected = Buffer.alloc(496);
      expected.set(longestRuns.slice(index, index + 496));
      this.#expect(page.equals(expected), `free map ${index}`);
    }
    this.#checkDensityList(freeSlots);
  }

  #checkDensityList(freeSlots: readonly number[]): void {
    const pageId = uint64(this.#read(0x4200, 512), 504);
    const page = this.#readPage(0x4200, 0x86, pageId);
    let previous = Number.POSITIVE_INFINITY;
    for (let i = 0; i < (page[1] ?? 0); i++) {
      const entry = page.readUInt32LE(8 + 4 * i);
      // The upper 12 bits hold the number of free slots and the lower 20 the index of the map; a
      // map has at most 3,968 slots, which fits.
      const slots = entry >>> 20;
      this.#expect(freeSlots[entry & 0xfffff] === slots, `density list entry ${i}`);
      this.#expect(slots <= previous, `density list entry ${i} is out of order`);
      previous = slots;
    }
  }

  /** Notes a range as in use, and as a problem when it was already. */
  #use(fileOffset: number, byteLength: number): void {
    // A page of 512 bytes takes 8 slots, one byte of the map. Slot 10 is bit 0x20 of byte 1.
    const first = (fileOffset - FIRST_MAP) / 64;
    for (let slot = first; slot < first + byteLength / 64; slot++) {
      const bit = 0x80 >>> (slot % 8);
      const byte = Math.floor(slot / 8);
      const used = this.#usedSlots[byte] ?? 0;
      this.#expect((used & bit) === 0, `two things stand at ${fileOffset}`);
      this.#usedSlots[byte] = used | bit;
    }
  }

  #readBlock(blockId: number): Buffer {
    const block = this.blocks.get(blockId);
    if (!block) throw new Error(`There is no block ${blockId}`);
    const content = this.#read(block.fileOffset, block.byteLength);
    // Only plain data blocks are decoded; trees are read as they stand. Block checksums cover the
    // stored bytes, so #checkBlock reads without this step.
    if (blockId % 4 === 0 && this.#header[513] === 1) {
      for (let i = 0; i < content.length; i++) content[i] = decodeTable[content[i] ?? 0] ?? 0;
    }
    return content;
  }

  #read(fileOffset: number, byteLength: number): Buffer {
    const bytes = Buffer.alloc(byteLength);
    const read = readSync(this.#descriptor, bytes, 0, byteLength, fileOffset);
    // A short read is noted, and the missing bytes stay zero so that the checks can go on.
    this.#expect(read === byteLength, `the file ends before ${fileOffset + byteLength}`);
    return bytes;
  }

  #expect(condition: boolean, problem: string): void {
    if (!condition) this.problems.push(problem);
  }
}

/** The ids in a data tree block; mail programs may set the lowest bit, which says nothing. */
function childIds(content: Buffer): number[] {
  const ids = Array.from({ length: content.readUInt16LE(2) }, (_, i) => uint64(content, 8 + 8 * i));
  return ids.map((id) => id - (id % 2));
}

/**
 * Exact up to 2 ** 53, beyond which a number loses low digits.
 */
function uint64(bytes: Buffer, offset: number): number {
  return Number(bytes.readBigUInt64LE(offset));
}

function signature(fileOffset: number, id: number): number {
  // Combines the lower 32 bits of both, then folds the halves: 0x14600 and 4 give 0x14604, and 1 ^
  // 0x4604 is 0x4605.
  const mixed = Number((BigInt(fileOffset) ^ BigInt(id)) & 0xffffffffn);
  return Math.floor(mixed / 0x10000) ^ (mixed % 0x10000);
}

function crc(bytes: Uint8Array): number {
  // The zlib function inverts the value at the start and at the end. This start value and the
  // complement cancel both, which leaves a CRC that starts at zero; the shift makes it unsigned.
  return ~crc32(bytes, 0xffffffff) >>> 0;
}

function bits(map: Uint8Array): string {
  // Without the padding, leading free slots would vanish: 5 has to give 00000101.
  return Array.from(map, (byte) => byte.toString(2).padStart(8, '0')).join('');
}
