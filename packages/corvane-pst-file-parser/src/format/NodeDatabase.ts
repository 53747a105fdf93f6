import { computePstCrc32, unpermuteInPlace } from 'pst-file-writer/format';
import { decodeCyclicInPlace } from './cyclicEncoding.ts';
import { FileWindow } from './FileWindow.ts';
import { readId } from './fileLayout.ts';
import { Encoding, type Header, MAX_HEADER_LENGTH, parseHeader } from './header.ts';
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
const DATA_TREE_HEADER_SIZE = 8;
/** About what a subnode takes in memory. */
const SUBNODE_COST = 128;

const isInternal = (blockId: number) => (blockId & 2) !== 0;

/** The lowest bit of an id is reserved, and readers must ignore it. */
const toBlockKey = (blockId: number) => blockId - (blockId % 2);

/** The lowest layer of a PST file: nodes, and their data in blocks. Verifies every checksum. */
export class NodeDatabase {
  readonly budget: ReadBudget;
  /** The code page of texts that have none of their own. */
  codePage: number | undefined;
  readonly #file: FileWindow;
  readonly #header: Header;
  readonly #nodes: PageTree;
  readonly #blocks: PageTree;

  constructor(path: string) {
    this.#file = new FileWindow(path);
    try {
      const { size } = this.#file;
      this.#header = parseHeader(this.#file.read(0, Math.min(size, MAX_HEADER_LENGTH)), size);
    } catch (exception) {
      this.close();
      throw exception;
    }
    const { fileSize, nodeTreeOffset, blockTreeOffset, layout } = this.#header;
    this.budget = new ReadBudget(fileSize);
    const read = (offset: number, length: number) => this.#file.read(offset, length);
    this.#nodes = new PageTree({
      read,
      layout,
      rootOffset: nodeTreeOffset,
      pageType: PageType.NodeTree,
      readKey: (bytes, offset) => bytes.readUInt32LE(offset),
    });
    this.#blocks = new PageTree({
      read,
      layout,
      rootOffset: blockTreeOffset,
      pageType: PageType.BlockTree,
      readKey: (bytes, offset) => readId(bytes, offset, layout),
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

  /** Whether texts are stored in code pages. */
  get isAnsi(): boolean {
    return this.#header.layout.idSize === 4;
  }

  /** Scans the index, which is slow in a large file. */
  listNodes(): IteratorObject<{ id: number; parentId: number }> {
    return this.#nodes.entries().map((entry) => {
      this.budget.spend(entry.length);
      return {
        id: entry.readUInt32LE(0),
        parentId: entry.readUInt32LE(3 * this.#header.layout.idSize),
      };
    });
  }

  getSubnodes({ subnodesId }: PstNode): Map<number, PstNode> {
    const { idSize, subnodesHeaderSize } = this.#header.layout;
    const subnodes = new Map<number, PstNode>();
    const visit = (blockId: number, maxLevel: number) => {
      const { bytes, level, count } = this.#readInternalBlock(blockId, BlockType.Subnodes);
      check(level <= maxLevel, 'A subnode block is on the wrong level');
      for (let index = 0; index < count; index++) {
        this.budget.spend(SUBNODE_COST);
        const entry = bytes.subarray(subnodesHeaderSize + index * idSize * (level > 0 ? 2 : 3));
        if (level > 0) visit(this.#readId(entry, idSize), 0);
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
        this.#readId(bytes, DATA_TREE_HEADER_SIZE + index * this.#header.layout.idSize),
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
    const { encoding } = this.#header;
    const data = Buffer.allocUnsafe(this.getDataLength(node));
    let filled = 0;
    for (const id of this.getDataBlockIds(node)) {
      const block = this.#viewBlock(id);
      check(filled + block.length <= data.length, 'A value is longer than it claims');
      const start = filled;
      filled += block.copy(data, filled);
      if (encoding === Encoding.Cyclic) decodeCyclicInPlace(data.subarray(start, filled), id);
    }
    check(filled === data.length, 'A value is shorter than it claims');
    if (encoding === Encoding.Permute) unpermuteInPlace(data);
    return data;
  }

  readBlock(id: number): Buffer {
    const data = Buffer.from(this.#viewBlock(id));
    if (isInternal(id)) return data;
    if (this.#header.encoding === Encoding.Permute) unpermuteInPlace(data);
    if (this.#header.encoding === Encoding.Cyclic) decodeCyclicInPlace(data, id);
    return data;
  }

  /** A block as it is stored. Only valid until the next read. */
  #viewBlock(id: number): Buffer {
    const { offset, length } = this.#findBlock(id);
    const { blockTrailer } = this.#header.layout;
    const stored = this.#file.read(offset, Math.ceil((length + blockTrailer.length) / 64) * 64);
    this.budget.spend(stored.length);
    const data = stored.subarray(0, length);
    const trailer = stored.subarray(-blockTrailer.length);
    // The checksum alone would accept zeroes, and any other block that has taken this one's place.
    check(
      trailer.readUInt32LE(blockTrailer.checksum) === computePstCrc32(data) &&
        toBlockKey(this.#readId(trailer, blockTrailer.id)) === toBlockKey(id),
      `The block at ${offset} is damaged`,
    );
    return data;
  }

  #findBlock(id: number) {
    const entry = this.#blocks.find(toBlockKey(id));
    check(entry, `Block ${id} is missing`);
    const { idSize, maxBlockLength } = this.#header.layout;
    const length = entry.readUInt16LE(2 * idSize);
    check(length <= maxBlockLength, `Block ${id} is too long`);
    return { offset: this.#readId(entry, idSize), length };
  }

  #readInternalBlock(id: number, type: number) {
    const bytes = this.readBlock(id);
    check(bytes[0] === type, `Block ${id} has the wrong type`);
    return { bytes, level: bytes.readUInt8(1), count: bytes.readUInt16LE(2) };
  }

  #readId(bytes: Buffer, offset: number): number {
    return readId(bytes, offset, this.#header.layout);
  }

  #toNode(entry: Buffer): PstNode {
    const { idSize } = this.#header.layout;
    return {
      id: entry.readUInt32LE(0),
      dataId: this.#readId(entry, idSize),
      subnodesId: this.#readId(entry, 2 * idSize),
    };
  }
}
