/*
 * Checks how blocks are stacked, which of them belong in the page and what room the others take.
 * Documents are built with the real model, and measurements are handed to a NodeManager as plain
 * numbers, so no element has to be laid out. Layouts are then read back through that manager,
 * either directly or by the functions under test. Expected values are worked out by hand, except
 * in the random test, which recounts them from the first block.
 */
import { describe, expect, it } from 'vitest';
import { Block, Document, Text, Value } from '../../model/index.ts';
import { Controller } from '../Controller.ts';
import { BLOCK_DEFAULT_MIN_HEIGHT } from './BlockLayout.ts';
import { getInsivibleNodes } from './invisibleNodes.ts';
import {
  calculateBlockStartYByBlockIndex,
  calculateExpectedLayoutInfo,
  checkArrayAIsAPureSubsetOfArrayB,
  fastDiffOnValueChange,
} from './layoutInfo.ts';
import { NodeManager } from './NodeManager.ts';
import { OutputManager } from './OutputManager.ts';

const createBlocks = (count: number) =>
  Array.from({ length: count }, () => Block.create({ nodes: [Text.create('x')] }));
const createDocument = (count: number) => Document.create({ nodes: createBlocks(count) });

/**
 * The height leaves the margins out: a block measured as 20 with margins of 10 and 10 takes 40
 * pixels when it stands alone.
 */
const measured = (height: number, marginTop = 0, marginBottom = 0) => ({
  height,
  marginTop,
  marginBottom,
  shouldMarginCollapse: true,
});

describe('the layout of blocks', () => {
  it('collapses margins', () => {
    const view = createDocument(3);
    const nodeManager = new NodeManager();
    const [first, second] = view.nodes.map(({ key }) => key);
    nodeManager.loadMeasureResult(
      new Map([
        [first ?? '', measured(40, 10, 20)],
        [second ?? '', measured(30, 25, 5)],
      ]),
    );
    const getStart = (index: number, includesMargin?: boolean) =>
      calculateBlockStartYByBlockIndex(index, view, nodeManager, includesMargin);
    // The first block ends at 10 + 40 + 20 = 70, and its start index 1 is 50 without that bottom
    // margin. The second adds only the 5 pixels by which its top margin exceeds 20, then 30 and 5,
    // and so ends at 110. Without the last 5, index 2 starts at 105.
    expect([getStart(0), getStart(1), getStart(1, true), getStart(2)]).toEqual([0, 50, 70, 105]);
  });

  it('stays right while blocks come, go and grow', () => {
    let seed = 5;
    const random = (end: number) => {
      // A fixed seed makes each run repeat the same steps, so a failure can be reproduced. The
      // product stays below 2 to the power of 53, which keeps the arithmetic exact.
      seed = (seed * 48271) % 2147483647;
      return seed % end;
    };
    const nodeManager = new NodeManager();
    const heights = new Map<string, ReturnType<typeof measured>>();
    let view = createDocument(200);
    for (let step = 0; step < 300; step += 1) {
      const index = random(view.nodes.length);
      const kind = random(3);
      if (kind === 0) view = view.insertNode([index], createBlocks(1)[0] as Block);
      else if (kind === 1) view = view.removeNode([index]);
      // The layout is read before the new measurements are loaded and again afterwards, so the
      // second answer has to reflect both the changed document and the changed height.
      nodeManager.getLayout(view);
      const key = view.nodes[random(view.nodes.length)]?.key ?? '';
      heights.set(key, measured(random(90), random(20), random(20)));
      nodeManager.loadMeasureResult(heights);

      let [y, margin] = [0, 0];
      const ends = view.nodes.map((node) => {
        const info = heights.get(node.key) ?? measured(BLOCK_DEFAULT_MIN_HEIGHT);
        // Of two margins that meet, the larger counts. The previous bottom margin is already in
        // the sum, so a top margin of 15 after a bottom margin of 10 adds 5, and one of 8 adds
        // nothing.
        y += Math.max(0, info.marginTop - margin) + info.height + info.marginBottom;
        margin = info.marginBottom;
        return y;
      });
      const layout = nodeManager.getLayout(view);
      // The argument of getEndY is a number of blocks, not the index of one: it gives the end of
      // the blocks before that index, and 0 for none.
      expect(layout.getEndY(index)).toBe(ends[index - 1] ?? 0);
      expect(layout.height).toBe(y);
      const target = random(Math.ceil(y));
      // A position on a boundary belongs to the later block, as the end has to be greater than the
      // target. Blocks that add no room are therefore passed over.
      expect(layout.findIndex(target)).toBe(ends.findIndex((end) => end > target));
    }
  });

  it('names the blocks near the visible part, and the room that the others take', () => {
    const view = createDocument(100);
    const nodeManager = new NodeManager();
    nodeManager.loadMeasureResult(
      new Map(view.nodes.map(({ key }) => [key, measured(20, 10, 10)])),
    );
    const info = calculateExpectedLayoutInfo(
      view,
      { viewPortStartY: 1000, viewPortEndY: 1300, bufferStartY: 700, bufferEndY: 1600 },
      nodeManager,
    );
    // The first block takes 40 pixels and each later one 30, so n blocks end at 30n + 10. 23
    // blocks end at exactly 700, which makes index 23 the first in the buffer, and its top margin
    // begins 10 pixels earlier, at 690. 54 blocks end at 1630. The total of 3010 loses the last
    // margin of 10, which is reported separately.
    expect(info).toEqual({
      expectedBufferStartBlockOffset: 23,
      expectedBufferEndBlockOffset: 53,
      expectedBufferStartBlockY: 690,
      expectedBufferEndBlockY: 1630,
      expectedViewStartBlockOffset: 33,
      expectedViewEndBlockOffset: 43,
      expectedMarginTop: 10,
      expectedMarginBottom: 10,
      accHeight: 3000,
    });
  });
});

it('compares two views around the blocks in the page', () => {
  const view = createDocument(10);
  // Gives the offset of a translation, or else the type, so that one value tells the three
  // outcomes apart.
  const compare = (next: Document, start = 5, end = 7) => {
    const result = fastDiffOnValueChange(view, next, view.nodes[start]?.key, start, end);
    return 'offset' in result ? result.offset : result.type;
  };
  const [added] = createBlocks(1) as [Block];
  expect(compare(view.insertNode([0], added))).toBe(1);
  // The same insertion counts as a change here, because the page begins with the first block and
  // the new one lands above it.
  expect(compare(view.insertNode([0], added), 0, 3)).toBe('changed');
  expect(compare(view.removeNode([2]))).toBe(-1);
  expect(compare(view.insertNode([6], added))).toBe('changed');
  // Only the text inside a block is replaced. The block keeps its key, and the comparison looks at
  // nothing else.
  expect(compare(view.replaceNode([6, 0], Text.create('y')))).toBe('equal');
  expect(compare(view.insertNode([10], added), 5, 9)).toBe('changed');
  expect(compare(view.removeNode([5]))).toBe('changed');
});

it('orders what is out of sight by its distance', () => {
  const view = createDocument(7);
  const read = (...visibles: number[]) =>
    getInsivibleNodes(
      view,
      visibles.map((index) => view.nodes[index]?.key ?? ''),
    ).map((node) => view.nodes.indexOf(node) + 1);
  // Positions count from 1 here. Read from the end, the result goes 2, 5, 1, 6, 7: above and below
  // take turns until one side runs out, and the other side then follows alone.
  expect(read(2, 3)).toEqual([7, 6, 1, 5, 2]);
  expect(read(0)).toEqual([7, 6, 5, 4, 3, 2]);
  expect(read(0, 6)).toEqual([]);
  expect(read()).toEqual([]);
});

it.each([
  [[2, 3], true],
  [[2, 4], false],
  [[], true],
  [[4, 5], false],
])('finds %j as one stretch of 1 to 4: %s', (array, expected) => {
  // The pair 2 and 4 fails for its gap, and 4 and 5 because it runs past the end.
  expect(checkArrayAIsAPureSubsetOfArrayB(array, [1, 2, 3, 4])).toBe(expected);
});

describe('the blocks in the page', () => {
  const start = (count: number, firstPaintBlockSize = 30) => {
    const controller = Controller.create({
      value: Value.create({ document: createDocument(count) }),
    });
    const nodeManager = new NodeManager();
    const output = new OutputManager({ controller, nodeManager, firstPaintBlockSize });
    return { controller, nodeManager, output };
  };

  it('are the first ones until something was measured', () => {
    const { controller, nodeManager, output } = start(100);
    expect(output).toMatchObject({
      startBlockOffset: 0,
      endBlockOffset: 29,
      beforePlaceholderHeight: 0,
      afterPlaceholderHeight: 70 * BLOCK_DEFAULT_MIN_HEIGHT,
    });
    // Block 50 lies outside the first thirty, but its persisted state keeps it mounted as hidden,
    // whereas block 30 has none and is destroyed.
    nodeManager.setPersistStateNode(controller.view.nodes[50]?.key ?? '', [{}]);
    const { blockFinalVisibleStates: states, visibleBlockKeys } = output.visibles;
    expect([states[29], states[30], states[50], states.length]).toEqual([
      'show',
      'destroy',
      'hide',
      100,
    ]);
    expect(visibleBlockKeys).toHaveLength(30);
    expect(output.mountedBlocks.at(-1)).toEqual({ index: 50, state: 'hide' });
    expect(start(5).output).toMatchObject({ afterPlaceholderHeight: 0, endBlockKey: undefined });
  });

  it('stand where they would with all the others', () => {
    const { output } = start(100);
    output.setPlaceholderHeight(500, 1500, 4000, 12);
    // The margin of 12 is taken out of the 500 pixels before the blocks, leaving 488, and the room
    // after them is 4000 - 1500.
    expect(output).toMatchObject({
      beforePlaceholderHeight: 488,
      placeholderMarginTop: 12,
      afterPlaceholderHeight: 2500,
    });
    output.setStartEndInfoByOffset(10, 40);
    // A translation moves both ends by the same amount, so the number of blocks stays the same.
    output.translateOutput(-2);
    expect([output.startBlockOffset, output.endBlockOffset]).toEqual([8, 38]);
  });
});
