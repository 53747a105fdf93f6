import type { Document } from '../../model/index.ts';
import { BLOCK_DEFAULT_MIN_HEIGHT, BlockLayout } from './BlockLayout.ts';
import type { BlockInfo } from './measuring.ts';

export interface CachedBlock extends Partial<BlockInfo> {
  /** What needs the block to stay in the page while it is out of sight, such as a playing video. */
  persistStateNode?: readonly unknown[];
}

/** With the margin that it shares with a neighbour. */
const getExtent = ({ height = 0, marginTop = 0, marginBottom = 0 }: Partial<BlockInfo>) =>
  height + Math.max(marginTop, marginBottom);

/** What is known about the blocks' sizes, also of those that have left the page. */
export class NodeManager {
  readonly #blocks = new Map<string, CachedBlock>();
  readonly #persistentKeys = new Set<string>();
  readonly #pendingMeasureKeys = new Set<string>();
  readonly #layout = new BlockLayout((key) => this.#blocks.get(key));
  readonly #measured = { count: 0, extent: 0 };

  getCachedBlockPropsByKey(key: string): CachedBlock | undefined {
    return this.#blocks.get(key);
  }

  /** Returns whether any height changed. Most of the blocks are between the two indexes, if given. */
  loadMeasureResult(result: ReadonlyMap<string, BlockInfo>, start?: number, end?: number): boolean {
    const before = this.#layout.height;
    for (const [key, info] of result) {
      const known = this.#blocks.get(key);
      if (known?.height === undefined) this.#measured.count += 1;
      this.#measured.extent += getExtent(info) - getExtent(known ?? {});
      this.#blocks.set(key, { ...known, ...info });
      this.#pendingMeasureKeys.delete(key);
    }
    this.#layout.refresh(result, start, end);
    return Math.abs(this.#layout.height - before) >= 0.5;
  }

  /** How much room a block takes or, before it was measured, probably takes. */
  getLikelyExtent(key: string): number {
    const info = this.#blocks.get(key);
    if (info?.height !== undefined) return getExtent(info);
    const { count, extent } = this.#measured;
    return Math.max(BLOCK_DEFAULT_MIN_HEIGHT, count > 0 ? extent / count : 0);
  }

  setPersistStateNode(key: string, persistStateNode: readonly unknown[]): void {
    this.#blocks.set(key, { ...this.#blocks.get(key), persistStateNode });
    if (persistStateNode.length > 0) this.#persistentKeys.add(key);
    else this.#persistentKeys.delete(key);
  }

  get persistentKeys(): ReadonlySet<string> {
    return this.#persistentKeys;
  }

  addPendingMeasureKeys(keys: readonly string[]): void {
    for (const key of keys) this.#pendingMeasureKeys.add(key);
  }

  get hasPendingMeasureKeys(): boolean {
    return this.#pendingMeasureKeys.size > 0;
  }

  keepPendingMeasureKeys(keys: readonly string[]): void {
    const kept = new Set(keys);
    for (const key of this.#pendingMeasureKeys) {
      if (!kept.has(key)) this.#pendingMeasureKeys.delete(key);
    }
  }

  getPendingMeasureKeysArray(): string[] {
    return [...this.#pendingMeasureKeys];
  }

  getLayout(view: Document): BlockLayout {
    this.#layout.follow(view);
    return this.#layout;
  }
}
