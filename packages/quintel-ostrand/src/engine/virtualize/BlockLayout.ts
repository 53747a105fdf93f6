import { type Document, getChangedChildren, hasSameChildKeys } from '../../model/index.ts';
import type { BlockInfo } from './measuring.ts';

/** The height assumed for a block that was never measured, in pixels. */
export const BLOCK_DEFAULT_MIN_HEIGHT = 24;

type GetInfo = (key: string) => Partial<BlockInfo> | undefined;

/**
 * Where each top-level block begins. Sums over stretches of blocks are kept, so that an edit and a
 * scrolled frame cost the same in a letter and in a book.
 */
export class BlockLayout {
  readonly #getInfo: GetInfo;
  #view: Document | null = null;
  /** What each block adds to the height, its margins included. */
  #extents: number[] = [];
  #bottoms: number[] = [];
  /** Sums of extents: the one at `i` covers as many blocks before `i` as its lowest bit says. */
  #sums = new Float64Array(1);

  constructor(getInfo: GetInfo) {
    this.#getInfo = getInfo;
  }

  get count(): number {
    return this.#extents.length;
  }

  get height(): number {
    return this.getEndY(this.count);
  }

  /** Takes over what is known about the blocks that both versions have. */
  follow(view: Document): void {
    const before = this.#view;
    if (before === view) return;
    this.#view = view;
    if (!before) {
      this.#replace(0, 0, view.children.length);
      return;
    }
    if (hasSameChildKeys(before, view)) return;
    const { start, removed, added } = getChangedChildren(before, view);
    this.#replace(start, removed.length, added.length);
  }

  /**
   * Reads the measurements of some blocks again. Those between the two indexes are found there: to look
   * for a key far down, the document reads everything before it.
   */
  refresh(measured: ReadonlyMap<string, unknown>, start = 0, end = -1): void {
    const view = this.#view;
    let left = measured.size;
    for (let index = start; index <= end && left > 0; index += 1) {
      if (!measured.has(view?.getChild(index)?.key ?? '')) continue;
      this.#refreshAt(index);
      left -= 1;
    }
    for (const key of left > 0 ? measured.keys() : []) {
      const path = view?.getPath(key);
      if (path?.length === 1) this.#refreshAt(path[0] ?? 0);
    }
  }

  /** How far the blocks before the index reach, with their margins. */
  getEndY(index: number): number {
    let sum = 0;
    for (let at = Math.min(index, this.count); at > 0; at -= at & -at) sum += this.#sums[at] ?? 0;
    return sum;
  }

  /** The same without the last margin. */
  getStartY(index: number): number {
    return this.getEndY(index) - (this.#bottoms[index - 1] ?? 0);
  }

  /** The last block that begins at the position or above it. */
  findIndex(y: number): number {
    let index = 0;
    let rest = y;
    for (let step = 2 ** Math.floor(Math.log2(this.count || 1)); step >= 1; step /= 2) {
      const sum = this.#sums[index + step];
      if (sum === undefined || sum > rest) continue;
      index += step;
      rest -= sum;
    }
    return Math.max(0, Math.min(index, this.count - 1));
  }

  #read(index: number, key = this.#view?.getChild(index)?.key): void {
    const info = key === undefined ? undefined : this.#getInfo(key);
    const bottom = info?.marginBottom ?? 0;
    const top = Math.max(0, (info?.marginTop ?? 0) - (this.#bottoms[index - 1] ?? 0));
    this.#extents[index] = top + (info?.height ?? BLOCK_DEFAULT_MIN_HEIGHT) + bottom;
    this.#bottoms[index] = bottom;
  }

  /** The margin of the block behind it counts from its own. */
  #refreshAt(index: number): void {
    this.#refreshExtent(index);
    this.#refreshExtent(index + 1);
  }

  #refreshExtent(index: number): void {
    const before = this.#extents[index];
    if (before === undefined) return;
    this.#read(index);
    const difference = (this.#extents[index] ?? 0) - before;
    if (difference === 0) return;
    for (let at = index + 1; at <= this.count; at += at & -at) {
      this.#sums[at] = (this.#sums[at] ?? 0) + difference;
    }
  }

  #replace(start: number, removed: number, added: number): void {
    const tail = start + removed;
    const zeros = new Array<number>(added).fill(0);
    this.#extents = this.#extents.slice(0, start).concat(zeros, this.#extents.slice(tail));
    this.#bottoms = this.#bottoms.slice(0, start).concat(zeros, this.#bottoms.slice(tail));
    const { nodes } = this.#view ?? { nodes: [] };
    // The margin of the block behind them depends on the last one.
    for (let index = start; index <= Math.min(start + added, this.count - 1); index += 1) {
      this.#read(index, nodes[index]?.key);
    }
    const sums = new Float64Array(this.count + 1);
    for (let at = 1; at < sums.length; at += 1) {
      sums[at] = (sums[at] ?? 0) + (this.#extents[at - 1] ?? 0);
      const parent = at + (at & -at);
      if (parent < sums.length) sums[parent] = (sums[parent] ?? 0) + (sums[at] ?? 0);
    }
    this.#sums = sums;
  }
}
