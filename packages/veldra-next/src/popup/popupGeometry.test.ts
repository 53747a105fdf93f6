/*
 * Checks the popup geometry with plain numbers, without a DOM: `align` and `flip` place a box
 * beside a trigger, `adjust` fits it into bounds, and `hitAreaPath` outlines the space between
 * boxes. Boxes are written as tuples, which `rectFrom` and `toBox` convert in both directions.
 */
import { describe, expect, it, test } from 'vitest';
import { adjust } from './adjust.ts';
import { hitAreaPath } from './hitAreaPath.ts';
import { align, flip, type Placement } from './placement.ts';
import { offset, type Rectangle, rectFrom } from './rectangle.ts';

type Box = [left: number, top: number, width: number, height: number];
const toBox = ({ left, top, width, height }: Rectangle): Box => [left, top, width, height];

describe('align', () => {
  // The popup's own 7 and 9 must not show in the results, as `align` keeps just its size.
  const popup = rectFrom([7, 9, 40, 20]);
  const trigger = rectFrom([100, 200, 80, 30]);

  // For `top` the offset [8, 3] gives left 100 + 80 / 2 - 40 / 2 + 3 = 123 and top 200 - 20 - 8 =
  // 172. Lining up right or bottom edges negates the shift: `topRight` is 180 - 40 - 3 = 137. An
  // unknown placement counts as `bottom`.
  test.each<[Placement, left: number, top: number]>([
    ['topLeft', 103, 172],
    ['top', 123, 172],
    ['topRight', 137, 172],
    ['leftTop', 52, 203],
    ['left', 52, 208],
    ['leftBottom', 52, 207],
    ['rightTop', 188, 203],
    ['right', 188, 208],
    ['rightBottom', 188, 207],
    ['bottomLeft', 103, 238],
    ['bottom', 123, 238],
    ['bottomRight', 137, 238],
    ['elsewhere' as Placement, 123, 238],
  ])('%s', (placement, left, top) => {
    expect(toBox(align(popup, trigger, placement, [8, 3]))).toEqual([left, top, 40, 20]);
  });

  test.each<[Placement, Placement]>([
    ['left', 'right'],
    ['leftTop', 'rightTop'],
    ['topRight', 'bottomRight'],
    ['bottom', 'top'],
    ['elsewhere' as Placement, 'left'],
  ])('%s is opposite to %s', (placement, opposite) => {
    expect(flip(placement)).toBe(opposite);
  });
});

describe('adjust', () => {
  // The trigger's middle is at 100, 100 in a window of 400 by 300.
  const bounds = rectFrom([0, 0, 400, 300]);

  // The flip mirrors around y 100: a box from -40 with height 130 starts at 2 * 100 + 40 - 130 =
  // 110. The one of height 500 overflows by 310 as it stands and by 410 mirrored, so it stays and
  // is cut to 300 - 110 = 190.
  test.each<[what: string, box: Box, adjusted: Box, isFlipped: boolean]>([
    ['keeps what fits', [80, 110, 60, 150], [80, 110, 60, 150], false],
    ['flips where there is more room', [80, -40, 60, 130], [80, 110, 60, 130], true],
    ['shifts along the other axis', [370, 110, 60, 50], [340, 110, 60, 50], false],
    ['cuts off what is too high', [80, 110, 60, 500], [80, 110, 60, 190], false],
    ['narrows what is too wide', [-50, 110, 600, 50], [0, 110, 400, 50], false],
  ])('%s', (_, box, adjusted, isFlipped) => {
    const options = { flip: { axis: 'y', base: offset(100, 100) }, translate: 'x' } as const;
    const { rectangle, flipAxis } = adjust(rectFrom(box), bounds, options);
    expect(toBox(rectangle)).toEqual(adjusted);
    expect(flipAxis).toBe(isFlipped ? 'y' : undefined);
  });

  // Both sides overflow by 60, so nothing flips. Cutting would leave 120 - 70 = 50, less than the
  // 80 that `adjust` demands, so the box keeps its height and slides up to 120 - 110 = 10.
  it('covers the trigger rather than showing a sliver', () => {
    const options = { flip: { axis: 'y', base: offset(100, 60) }, translate: 'x' } as const;
    const { rectangle } = adjust(rectFrom([80, 70, 60, 110]), rectFrom([0, 0, 400, 120]), options);
    expect(toBox(rectangle)).toEqual([80, 10, 60, 110]);
  });
});

describe('hitAreaPath', () => {
  // A path starts with the separator, so the first piece is empty and dropped; an empty path gives
  // an empty list.
  const read = (from: Box, to: Box) =>
    hitAreaPath({ from: rectFrom(from), to: rectFrom(to) })
      .split('\n    ')
      .slice(1);

  test.each<[where: string, from: Box, to: Box, path: string[]]>([
    [
      'below',
      [100, 0, 50, 20],
      [50, 40, 200, 100],
      ['M 150 0', 'Q 150 40, 250 40', 'h -200', 'Q 100 40, 100 0', 'v 20', 'h 50', 'z'],
    ],
    [
      'above',
      [100, 200, 50, 20],
      [50, 40, 200, 100],
      ['M 150 220', 'Q 150 140, 250 140', 'h -200', 'Q 100 140, 100 220', 'v -20', 'h 50', 'z'],
    ],
    [
      'to the right',
      [0, 50, 40, 20],
      [60, 0, 100, 200],
      ['M 0 50', 'Q 60 50, 60 0', 'v 200', 'Q 60 70, 0 70', 'h 40', 'v -20', 'z'],
    ],
    [
      'to the left, of equal height',
      [200, 0, 40, 20],
      [0, 0, 100, 20],
      ['M 240 0', 'Q 100 0, 100 0', 'v 20', 'Q 100 20, 240 20', 'h -40', 'v -20', 'z'],
    ],
    [
      'to the right and below',
      [0, 0, 40, 20],
      [60, 50, 100, 80],
      ['M 0 20', 'Q 60 20, 60 130', 'v -80', 'h 100', 'Q 40 50, 40 0', 'v 20', 'h -40', 'z'],
    ],
  ])('%s', (_, from, to, path) => {
    expect(read(from, to)).toEqual(path);
  });

  it('starts at the smaller box, whichever belongs to the trigger', () => {
    const [high, low]: [Box, Box] = [
      [0, 0, 40, 200],
      [60, 50, 100, 80],
    ];
    // The heights are 200 and 80, so the first call exchanges the boxes and the second doesn't.
    expect(read(high, low)).toEqual(read(low, high));
    expect(read([10, 10, 20, 20], [0, 0, 100, 100])).toEqual([]);
  });
});
