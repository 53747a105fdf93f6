import type { NodeDatabase, PstNode } from './NodeDatabase.ts';
import { isOfType } from './nodeTypes.ts';
import { check } from './PstFormatError.ts';

const HEAP_SIGNATURE = 0xec;

/** A value's id names either an item of the heap or, for large values, a subnode. */
const isHeapId = (valueId: number) => isOfType(valueId, 0);

/** The values of one node. Blocks are read on demand: a large folder's table has thousands. */
export class Heap {
  readonly database: NodeDatabase;
  readonly #node: PstNode;
  readonly #blockIds: number[];
  readonly #blocks: Buffer[] = [];
  #subnodes: Map<number, PstNode> | undefined;

  constructor(database: NodeDatabase, node: PstNode) {
    this.database = database;
    this.#node = node;
    this.#blockIds = database.getDataBlockIds(node);
  }

  /** The item that describes what the heap holds. */
  getRoot(clientSignature: number): Buffer {
    const header = this.#getBlock(0);
    check(
      header[2] === HEAP_SIGNATURE && header[3] === clientSignature,
      `Node ${this.#node.id} holds the wrong kind of data`,
    );
    return this.getItem(header.readUInt32LE(4));
  }

  getItem(heapId: number): Buffer {
    if (heapId === 0) return Buffer.alloc(0);
    const block = this.#getBlock(heapId >>> 16);
    const number = (heapId & 0xffff) >>> 5;
    const map = block.readUInt16LE(0);
    check(number >= 1 && number <= block.readUInt16LE(map), `Heap item ${heapId} is missing`);
    const bounds = map + 2 + 2 * number;
    const item = block.subarray(block.readUInt16LE(bounds), block.readUInt16LE(bounds + 2));
    this.database.budget.spend(item.length);
    return item;
  }

  get subnodes(): ReadonlyMap<number, PstNode> {
    this.#subnodes ??= this.database.getSubnodes(this.#node);
    return this.#subnodes;
  }

  getSubnode(id: number): PstNode {
    const subnode = this.subnodes.get(id);
    check(subnode, `Subnode ${id} of node ${this.#node.id} is missing`);
    return subnode;
  }

  getValueLength(valueId: number): number {
    return isHeapId(valueId)
      ? this.getItem(valueId).length
      : this.database.getDataLength(this.getSubnode(valueId));
  }

  readValueBlocks(valueId: number): IteratorObject<Buffer> {
    return isHeapId(valueId)
      ? [this.getItem(valueId)].values()
      : this.database
          .getDataBlockIds(this.getSubnode(valueId))
          .values()
          .map((id) => this.database.readBlock(id));
  }

  readValue(valueId: number): Buffer {
    return isHeapId(valueId)
      ? this.getItem(valueId)
      : this.database.readData(this.getSubnode(valueId));
  }

  #getBlock(index: number): Buffer {
    const id = this.#blockIds[index];
    check(id !== undefined, `Block ${index} of node ${this.#node.id} is missing`);
    this.#blocks[index] ??= this.database.readBlock(id);
    return this.#blocks[index];
  }
}
