/*
 * Keeps one range of block offsets and derives from it what the page renders: the blocks inside
 * the range, the persistent ones outside it as hidden, and two heights that stand for the rest. A
 * calculated layout enters through `loadCalculateLayoutInfo`, which replaces the range, its Y
 * bounds, the placeholder sizes and the visible offsets together. The getters read the stored
 * range against the controller's current view at each call. Both ends of the range are inclusive
 * and stored as given, so an end beyond the last block is cut off where it is read.
 */
import type { EngineController } from '../Plugin.ts';
import { BLOCK_DEFAULT_MIN_HEIGHT } from './BlockLayout.ts';
import type { LayoutInfo } from './layoutInfo.ts';
import type { NodeManager } from './NodeManager.ts';

/** How many blocks are in the page before anything was measured. */
export const DEFAULT_FIRST_PAINT_BLOCK_SIZE = 40;

/** In the page, in the page but hidden, or not in the page. */
export type BlockVisibleState = 'show' | 'hide' | 'destroy';

export interface Visibles {
  /** One state for each block of the view. */
  blockFinalVisibleStates: readonly BlockVisibleState[];
  /**
   * In document order. Hidden blocks are not among them, as they lie outside the range.
   */
  visibleBlockKeys: readonly string[];
}

export interface OutputOptions {
  controller: EngineController;
  nodeManager: NodeManager;
  firstPaintBlockSize?: number | undefined;
}

/** Which blocks the page has, and how high the two placeholders are that stand for the others. */
export class OutputManager {
  readonly firstPaintBlockSize: number;
  startBlockOffset = 0;
  endBlockOffset = 0;
  /**
   * Looked up together with the offset, so that after a change of the document the block can be
   * found again although its offset differs. Undefined if the view has no child there.
   */
  startBlockKey: string | undefined;
  endBlockKey: string | undefined;
  startViewBlockOffset = 0;
  endViewBlockOffset = 0;
  expectedBufferStartBlockY = 0;
  expectedBufferEndBlockY = 0;
  beforePlaceholderHeight = 0;
  afterPlaceholderHeight = 0;
  placeholderMarginTop = 0;
  placeholderMarginBottom = 0;
  readonly #controller: EngineController;
  readonly #nodeManager: NodeManager;

  constructor({ controller, nodeManager, firstPaintBlockSize }: OutputOptions) {
    this.#controller = controller;
    this.#nodeManager = nodeManager;
    this.firstPaintBlockSize = firstPaintBlockSize ?? DEFAULT_FIRST_PAINT_BLOCK_SIZE;
    // The end is inclusive, hence the minus one: 40 blocks are the offsets 0 to 39.
    this.setStartEndInfoByOffset(0, this.firstPaintBlockSize - 1);
    this.setPlaceholderHeight();
  }

  get visibles(): Visibles {
    return this.calculateVisibles(this.startBlockOffset, this.endBlockOffset);
  }

  /** The blocks that the page has, in order. Unlike `visibles` it costs nothing for the others. */
  get mountedBlocks(): { index: number; state: 'show' | 'hide' }[] {
    const { view } = this.#controller;
    // These come in the order of the persistent keys and before the shown blocks, which is why the
    // list is sorted at the end if there are some.
    const hidden = this.#getHiddenOffsets(this.startBlockOffset, this.endBlockOffset);
    const blocks = hidden.map((index): { index: number; state: 'show' | 'hide' } => ({
      index,
      state: 'hide',
    }));
    const end = Math.min(this.endBlockOffset, view.children.length - 1);
    for (let index = this.startBlockOffset; index <= end; index += 1) {
      blocks.push({ index, state: 'show' });
    }
    return hidden.length > 0 ? blocks.sort((a, b) => a.index - b.index) : blocks;
  }

  calculateVisibles(startBlockOffset: number, endBlockOffset: number): Visibles {
    const { view } = this.#controller;
    const states = new Array<BlockVisibleState>(view.children.length).fill('destroy');
    for (const index of this.#getHiddenOffsets(startBlockOffset, endBlockOffset)) {
      states[index] = 'hide';
    }
    // The end of `fill` is exclusive, hence the plus one. It also stops at the length of the
    // array, so a range that reaches beyond the last block adds no states.
    states.fill('show', startBlockOffset, endBlockOffset + 1);
    return {
      blockFinalVisibleStates: states,
      visibleBlockKeys: this.getBlockKeys(startBlockOffset, endBlockOffset),
    };
  }

  getBlockKeys(start = this.startBlockOffset, end = this.endBlockOffset): string[] {
    const { view } = this.#controller;
    const keys: string[] = [];
    for (let index = start; index <= Math.min(end, view.children.length - 1); index += 1) {
      const key = view.getChild(index)?.key;
      if (key !== undefined) keys.push(key);
    }
    return keys;
  }

  /** What would follow from the layout. */
  precheckOutputByLayoutInfo(layoutInfo: LayoutInfo) {
    // Stores nothing. Unlike `setPlaceholderHeight`, it leaves the top margin in the height before
    // the blocks.
    const { expectedBufferStartBlockY: startY, expectedBufferEndBlockY: endY } = layoutInfo;
    return {
      ...this.calculatePlaceholderHeight(startY, endY, layoutInfo.accHeight),
      visibles: this.calculateVisibles(
        layoutInfo.expectedBufferStartBlockOffset,
        layoutInfo.expectedBufferEndBlockOffset,
      ),
    };
  }

  loadCalculateLayoutInfo(layoutInfo: LayoutInfo): void {
    const { expectedBufferStartBlockY: startY, expectedBufferEndBlockY: endY } = layoutInfo;
    this.expectedBufferStartBlockY = startY;
    this.expectedBufferEndBlockY = endY;
    // The keys are read from the controller's current view, so the layout has to belong to that
    // view.
    this.setStartEndInfoByOffset(
      layoutInfo.expectedBufferStartBlockOffset,
      layoutInfo.expectedBufferEndBlockOffset,
    );
    this.setPlaceholderHeight(
      startY,
      endY,
      layoutInfo.accHeight,
      layoutInfo.expectedMarginTop,
      layoutInfo.expectedMarginBottom,
    );
    this.startViewBlockOffset = layoutInfo.expectedViewStartBlockOffset;
    this.endViewBlockOffset = layoutInfo.expectedViewEndBlockOffset;
  }

  calculatePlaceholderHeight(
    startY?: number,
    endY?: number,
    accHeight?: number,
  ): { beforePlaceholderHeight: number; afterPlaceholderHeight: number } {
    // A layout counts only if all three values are given. With a start of 2000, an end of 3500 and
    // a total of 10000, 2000 pixels stand before the blocks and 6500 after them.
    if (startY !== undefined && endY !== undefined && accHeight !== undefined) {
      return { beforePlaceholderHeight: startY, afterPlaceholderHeight: accHeight - endY };
    }
    // Without a layout, the range is taken to start at the first block. Of 100 blocks with 40 in
    // the page, 60 are counted at the minimum height; a document of 10 gives 0 instead of a
    // negative height.
    const left = this.#controller.view.children.length - this.firstPaintBlockSize;
    return {
      beforePlaceholderHeight: 0,
      afterPlaceholderHeight: Math.max(0, left) * BLOCK_DEFAULT_MIN_HEIGHT,
    };
  }

  setPlaceholderHeight(
    startY?: number,
    endY?: number,
    accHeight?: number,
    marginTop = 0,
    marginBottom = 0,
  ): void {
    this.placeholderMarginTop = marginTop;
    this.placeholderMarginBottom = marginBottom;
    const { afterPlaceholderHeight } = this.calculatePlaceholderHeight(startY, endY, accHeight);
    this.afterPlaceholderHeight = afterPlaceholderHeight;
    // Without a layout, the margins and the height after the blocks are set anew, while the height
    // before them keeps its value.
    if (startY === undefined || endY === undefined || accHeight === undefined) return;
    // The margin takes up a part of the room before the first block: a start of 500 with a margin
    // of 8 leaves a height of 492. A start of 0 stays 0, as subtracting would make it negative.
    this.beforePlaceholderHeight = startY > 0 ? startY - marginTop : startY;
  }

  setStartEndInfoByOffset(startOffset: number, endOffset: number): void {
    const { view } = this.#controller;
    this.startBlockOffset = startOffset;
    this.endBlockOffset = endOffset;
    this.startBlockKey = view.getChild(startOffset)?.key;
    this.endBlockKey = view.getChild(endOffset)?.key;
  }

  /** For blocks that came or went above those in the page. */
  translateOutput(offset: number): void {
    // One block inserted above turns the range 100 to 150 into 101 to 151. The keys are then read
    // again, so the controller must have the new view already. The placeholder heights stay as
    // they are.
    this.setStartEndInfoByOffset(this.startBlockOffset + offset, this.endBlockOffset + offset);
  }

  #getHiddenOffsets(start: number, end: number): number[] {
    const { view } = this.#controller;
    return [...this.#nodeManager.persistentKeys].flatMap((key) => {
      // A path of length 1 belongs to a top-level block; deeper nodes and keys without a path are
      // dropped. For the range 10 to 20, a persistent block at 3 is returned, and one at 15 is
      // not, because it is shown anyway.
      const path = view.getPath(key);
      const [index = -1] = path ?? [];
      return path?.length === 1 && (index < start || index > end) ? [index] : [];
    });
  }
}
