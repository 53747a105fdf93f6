import { computePstCrc32, unpermuteInPlace } from 'pst-file-writer/format';
import { FileWindow } from './FileWindow.ts';
import { HEADER_BYTE_LENGTH, type Header, ID_SIZE, parseHeader, readId } from './header.ts';
import { PageTree } from './PageTree.ts';
import { check } from './PstFormatError.ts';
import { ReadBudget } from './ReadBudget.ts';

export interface PstNode {
  id: number;
  dataId: number;
  subnodesId: number;
}

const PageType = { BlockTree: 0x80, NodeTree: 0x81 };
const BlockType = { DataTree: 1, Subnodes: 2 };
const INTERNAL_HEADER_SIZE = 8;
const TRAILER_SIZE = 16;
const MAX_BLOCK_LENGTH = 8176;
/** About what a subnode takes in memory. */
const SUBNODE_COST = 128;

const isInternal = (blockId: number) => (blockId & 2) !== 0;

/** The lowest bit of an id is reserved, and readers must ignore it. */
const toBlockKey = (blockId: number) => blockId - (blockId % 2);

/** The lowest layer of a PST file: nodes, and their data in blocks. Verifies every checksum. */
export class NodeDatabase {
  readonly budget: ReadBudget;
  readonly #file: FileWindow;
  readonly #header: Header;
  readonly #nodes: PageTree;
  readonly #blocks: PageTree;

  constructor(path: string) {
    this.#file = new FileWindow(path);
    try {
      const { size } = this.#file;
      this.#header = parseHeader(this.#file.read(0, Math.min(size, HEADER_BYTE_LENGTH)), size);
    } catch (exception) {
      this.close();
      throw exception;
    }
    const { fileSize, nodeTreeOffset, blockTreeOffset } = this.#header;
    this.budget = new ReadBudget(fileSize);
    const read = (offset: number, length: number) => this.#file.read(offset, length);
    this.#nodes = new PageTree({
      read,
      rootOffset: nodeTreeOffset,
      pageType: PageType.NodeTree,
      readKey: (bytes, offset) => bytes.readUInt32LE(offset),
    });
    this.#blocks = new PageTree({
      read,
      rootOffset: blockTreeOffset,
      pageType: PageType.BlockTree,
      readKey: readId,
    });
  }

  close(): void {
    this.#file.close();
  }

  getNode(id: number): PstNode {
    const entry = this.#nodes.find(id);
    check(entry, `Node ${id} is missing`);
    return this.#toNode(entry);
  }

  /** Scans the whole index, so this is only for folders whose own table is damaged. */
  findChildIds(parentId: number): number[] {
    return this.#nodes
      .entries()
      .filter((entry) => {
        this.budget.spend(entry.length);
        return entry.readUInt32LE(3 * ID_SIZE) === parentId;
      })
      .map((entry) => entry.readUInt32LE(0))
      .toArray();
  }

  getSubnodes({ subnodesId }: PstNode): Map<number, PstNode> {
    const subnodes = new Map<number, PstNode>();
    const visit = (blockId: number, maxLevel: number) => {
      const { bytes, level, count } = this.#readInternalBlock(blockId, BlockType.Subnodes);
      check(level <= maxLevel, 'A subnode block is on the wrong level');
      for (let index = 0; index < count; index++) {
        this.budget.spend(SUBNODE_COST);
        const entry = bytes.subarray(INTERNAL_HEADER_SIZE + index * ID_SIZE * (level > 0 ? 2 : 3));
        if (level > 0) visit(readId(entry, ID_SIZE), 0);
        else subnodes.set(entry.readUInt32LE(0), this.#toNode(entry));
      }
    };
    if (subnodesId !== 0) visit(subnodesId, 1);
    return subnodes;
  }

  /** The blocks that hold a node's data, in order. */
  getDataBlockIds({ dataId }: PstNode): number[] {
    if (!isInternal(dataId)) return dataId === 0 ? [] : [dataId];
    const visit = (blockId: number, maxLevel: number): number[] => {
      const { bytes, level, count } = this.#readInternalBlock(blockId, BlockType.DataTree);
      check(level >= 1 && level <= maxLevel, 'A data tree block is on the wrong level');
      const ids = Array.from({ length: count }, (_, index) =>
        readId(bytes, INTERNAL_HEADER_SIZE + index * ID_SIZE),
      );
      return level === 1 ? ids : ids.flatMap((id) => visit(id, 1));
    };
    return visit(dataId, 2);
  }

  getDataLength({ dataId }: PstNode): number {
    if (!isInternal(dataId)) return dataId === 0 ? 0 : this.#findBlock(dataId).length;
    const length = this.#readInternalBlock(dataId, BlockType.DataTree).bytes.readUInt32LE(4);
    check(length <= this.#header.fileSize, 'A value is larger than the file');
    return length;
  }

  readData(node: PstNode): Buffer {
    const data = Buffer.allocUnsafe(this.getDataLength(node));
    let filled = 0;
    for (const id of this.getDataBlockIds(node)) {
      const block = this.#viewBlock(id);
      check(filled + block.length <= data.length, 'A value is longer than it claims');
      filled += block.copy(data, filled);
    }
    check(filled === data.length, 'A value is shorter than it claims');
    if (this.#header.isPermuted) unpermuteInPlace(data);
    return data;
  }

  readBlock(id: number): Buffer {
    const data = Buffer.from(this.#viewBlock(id));
    if (this.#header.isPermuted && !isInternal(id)) unpermuteInPlace(data);
    return data;
  }

  /** A block as it is stored. Only valid until the next read. */
  #viewBlock(id: number): Buffer {
    const { offset, length } = this.#findBlock(id);
    const stored = this.#file.read(offset, Math.ceil((length + TRAILER_SIZE) / 64) * 64);
    this.budget.spend(stored.length);
    const data = stored.subarray(0, length);
    const trailer = stored.length - TRAILER_SIZE;
    // The checksum alone would accept zeroes, and any other block that has taken this one's place.
    check(
      stored.readUInt32LE(trailer + 4) === computePstCrc32(data) &&
        toBlockKey(readId(stored, trailer + 8)) === toBlockKey(id),
      `The block at ${offset} is damaged`,
    );
    return data;
  }

  #findBlock(id: number) {
    const entry = this.#blocks.find(toBlockKey(id));
    check(entry, `Block ${id} is missing`);
    const length = entry.readUInt16LE(2 * ID_SIZE);
    check(length <= MAX_BLOCK_LENGTH, `Block ${id} is too long`);
    return { offset: readId(entry, ID_SIZE), length };
  }

  #readInternalBlock(id: number, type: number) {
    const bytes = this.readBlock(id);
    check(bytes[0] === type, `Block ${id} has the wrong type`);
    return { bytes, level: bytes.readUInt8(1), count: bytes.readUInt16LE(2) };
  }

  #toNode(entry: Buffer): PstNode {
    return {
      id: entry.readUInt32LE(0),
      dataId: readId(entry, ID_SIZE),
      subnodesId: readId(entry, 2 * ID_SIZE),
    };
  }
}
