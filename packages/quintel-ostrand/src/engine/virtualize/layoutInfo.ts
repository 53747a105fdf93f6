/*
 * Turns pixel positions into ranges of top-level blocks, and compares ranges between two views.
 * Positions and block extents come from the NodeManager; the functions here keep no state of their
 * own. A buffer estimated by calculateLikelyBuffer fits the ViewPort that
 * calculateExpectedLayoutInfo takes, and the offsets of the resulting LayoutInfo are what
 * calculateBlockKeysNeedToMeasure compares with an earlier range. Ranges include both ends.
 */
import type { Document } from '../../model/index.ts';
import type { NodeManager } from './NodeManager.ts';

/** Which blocks belong in the page, and how much room the others take. Offsets are indexes. */
export interface LayoutInfo {
  expectedBufferStartBlockOffset: number;
  expectedBufferEndBlockOffset: number;
  /**
   * Where the top margin of the first block begins, which can lie inside the bottom margin of the
   * block before it.
   */
  expectedBufferStartBlockY: number;
  expectedBufferEndBlockY: number;
  expectedViewStartBlockOffset: number;
  expectedViewEndBlockOffset: number;
  /**
   * The top margin of the document's first block while that block is outside the range, otherwise
   * 0. The bottom margin below follows the same rule for the last block.
   */
  expectedMarginTop: number;
  expectedMarginBottom: number;
  /**
   * The height of the whole content without expectedMarginBottom, so the two add up to the height
   * of the layout.
   */
  accHeight: number;
}

/** Positions within the editor's content, in pixels. */
export interface ViewPort {
  /**
   * The visible part only yields the view offsets, while the buffer decides which blocks are in
   * the range.
   */
  viewPortStartY: number;
  viewPortEndY: number;
  bufferStartY: number;
  bufferEndY: number;
}

/**
 * Looks up each position in the layout and then corrects the start for overlapping margins. If the
 * previous blocks end at 700 with a bottom margin of 10 and the first block has a top margin of
 * 25, the overlap is 10 and the range starts at 690.
 */
export function calculateExpectedLayoutInfo(
  view: Document,
  { viewPortStartY, viewPortEndY, bufferStartY, bufferEndY }: ViewPort,
  nodeManager: NodeManager,
): LayoutInfo {
  const layout = nodeManager.getLayout(view);
  const first = layout.findIndex(bufferStartY);
  // Keeps the range from running backwards when the end resolves to an earlier block than the
  // start.
  const last = Math.max(first, layout.findIndex(bufferEndY));
  const getMargins = (index: number) => {
    const key = view.getChild(index)?.key ?? '';
    const { marginTop = 0, marginBottom = 0 } = nodeManager.getCachedBlockPropsByKey(key) ?? {};
    return { marginTop, marginBottom };
  };
  // The first block brings its whole margin, of which a part may lie over the previous block's.
  const overlap = Math.min(getMargins(first).marginTop, getMargins(first - 1).marginBottom);
  const end = layout.count - 1;
  const marginBottom = last < end ? getMargins(end).marginBottom : 0;
  return {
    expectedBufferStartBlockOffset: first,
    expectedBufferEndBlockOffset: last,
    expectedBufferStartBlockY: first > 0 ? layout.getEndY(first) - overlap : 0,
    expectedBufferEndBlockY: layout.getEndY(last + 1),
    expectedViewStartBlockOffset: layout.findIndex(viewPortStartY),
    expectedViewEndBlockOffset: layout.findIndex(viewPortEndY),
    expectedMarginTop: first > 0 ? getMargins(0).marginTop : 0,
    expectedMarginBottom: marginBottom,
    accHeight: layout.height - marginBottom,
  };
}

/**
 * The stretch of the layout whose blocks probably reach so many pixels beyond the visible part. The
 * layout itself assumes the least for blocks that were never measured, and would ask for too many.
 */
export function calculateLikelyBuffer(
  view: Document,
  { viewPortStartY, viewPortEndY }: Pick<ViewPort, 'viewPortStartY' | 'viewPortEndY'>,
  range: number,
  nodeManager: NodeManager,
): Pick<ViewPort, 'bufferStartY' | 'bufferEndY'> {
  const layout = nodeManager.getLayout(view);
  const visible = layout.findIndex(viewPortStartY);
  // Takes whole blocks until the room is used up and returns the last index reached. A room of 100
  // with likely extents of 40 takes three blocks. At either end of the document it stops on the
  // last block that exists.
  const walk = (from: number, step: 1 | -1, room: number) => {
    let index = from;
    for (let rest = room; rest > 0; index += step) {
      const next = view.getChild(index + step);
      if (!next) break;
      rest -= nodeManager.getLikelyExtent(next.key);
    }
    return index;
  };
  const first = walk(visible, -1, range);
  // Starts one block early so that the first visible block is counted too. If that block begins at
  // 500, the visible part ends at 900 and the range is 200, there are 600 pixels to fill.
  const last = walk(visible - 1, 1, viewPortEndY - layout.getEndY(visible) + range);
  // Sums of fractions are not exact.
  const getStartY = (index: number) => layout.getEndY(index) + 0.5;
  // The half pixel puts each position just inside its block, so that looking it up later does not
  // land on the block before. The larger index is used in case the walk down took no block.
  return { bufferStartY: getStartY(first), bufferEndY: getStartY(Math.max(first, last)) };
}

/**
 * The flag decides whether the bottom margin of the preceding block lies before the returned
 * position or after it.
 */
export function calculateBlockStartYByBlockIndex(
  blockIndex: number,
  view: Document,
  nodeManager: NodeManager,
  includeLastMarginBottom = false,
): number {
  const layout = nodeManager.getLayout(view);
  return includeLastMarginBottom ? layout.getEndY(blockIndex) : layout.getStartY(blockIndex);
}

/**
 * A translation means that the same blocks follow each other at indexes moved by the offset, which
 * is negative when blocks above were removed.
 */
export type ViewDiff = { type: 'equal' | 'changed' } | { type: 'translation'; offset: number };

/** Compares two views around the blocks in the page only. */
export function fastDiffOnValueChange(
  prevView: Document,
  currView: Document,
  startBlockKey: string | undefined,
  startBlockOffset: number,
  endBlockOffset: number,
): ViewDiff {
  if (prevView === currView) return { type: 'equal' };
  const path = startBlockKey === undefined ? null : currView.getPath(startBlockKey);
  // The start block must still exist and be at the top level, since the offset is measured from
  // it.
  if (path?.length !== 1) return { type: 'changed' };
  const offset = (path[0] ?? 0) - startBlockOffset;
  // The start block itself needs no comparison, having been found by its key. Only keys are
  // compared, so edits within a block do not count as a change.
  for (let index = startBlockOffset + 1; index <= endBlockOffset; index += 1) {
    if (prevView.getChild(index)?.key !== currView.getChild(index + offset)?.key) {
      return { type: 'changed' };
    }
  }
  if (offset === 0) {
    // If the range reached the end of the previous view, a block that now follows it has been
    // appended and might belong in the page as well.
    const isAppended =
      endBlockOffset >= prevView.children.length - 1 && currView.getChild(endBlockOffset + 1);
    return { type: isAppended ? 'changed' : 'equal' };
  }
  // Shifting a range that began at index 0 would leave the blocks inserted above it out of the
  // page.
  if (startBlockOffset === 0 && offset > 0) return { type: 'changed' };
  return { type: 'translation', offset };
}

type Window = Pick<LayoutInfo, 'expectedBufferStartBlockOffset' | 'expectedBufferEndBlockOffset'>;

/**
 * Both ends are included, and indexes outside the document are skipped rather than reported.
 */
const getKeys = (view: Document, start: number, end: number): string[] => {
  const keys: string[] = [];
  for (let index = Math.max(start, 0); index <= end; index += 1) {
    const key = view.getChild(index)?.key;
    if (key !== undefined) keys.push(key);
  }
  return keys;
};

/** The keys of the blocks that come into the page. */
export function calculateBlockKeysNeedToMeasure(
  view: Document,
  prevView: Document | undefined,
  layoutInfoResult: Window,
  prevLayoutInfoResult: Window | undefined,
): string[] {
  const { expectedBufferStartBlockOffset: start, expectedBufferEndBlockOffset: end } =
    layoutInfoResult;
  if (!prevLayoutInfoResult) return getKeys(view, start, end);
  const { expectedBufferStartBlockOffset: oldStart, expectedBufferEndBlockOffset: oldEnd } =
    prevLayoutInfoResult;
  // The old offsets only fit the view they were calculated for. Comparing keys instead of indexes
  // leaves out blocks that merely moved: going from 0 to 3 to 2 to 5 in one view gives the keys at
  // 4 and 5.
  const oldKeys = new Set(getKeys(prevView ?? view, oldStart, oldEnd));
  return getKeys(view, start, end).filter((key) => !oldKeys.has(key));
}

/** Whether the first array is one stretch of the second. */
export function checkArrayAIsAPureSubsetOfArrayB<Item>(
  arrayA: readonly Item[],
  arrayB: readonly Item[],
): boolean {
  if (arrayA.length === 0) return true;
  // Only the first place of the starting item is tried, so the answer relies on the second array
  // having no repeated items.
  const start = arrayB.indexOf(arrayA[0] as Item);
  return start >= 0 && arrayA.every((item, index) => item === arrayB[start + index]);
}
