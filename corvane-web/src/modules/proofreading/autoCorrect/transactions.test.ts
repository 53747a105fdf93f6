/*
 * Checks auto-correct's helpers without an editor: the written form of snapshot tags in both
 * directions, and the place of the caret after a replacement.
 */
import { expect, it } from 'vitest';
import { getCorrectedCaretOffset } from './correctedCaretOffset.ts';
import { parseSnapshotTag, serializeSnapshotTag } from './snapshotTag.ts';

it('reads only the tags that it writes', () => {
  const tag = { executorId: 3, transactionId: 12, phase: 'before' } as const;
  expect(serializeSnapshotTag(tag)).toBe('v1:3:12:before');
  expect(parseSnapshotTag('v1:3:12:before')).toEqual(tag);
  const others = ['v1:0:1:after', 'v1:1:0:after', 'v1:1:1:during', 'v2:1:1:after', 'v1:1:1:after '];
  for (const value of [...others, 'v1:1:9007199254740993:after', undefined]) {
    expect(parseSnapshotTag(value)).toBeUndefined();
  }
});

// The columns are caret, start, end, replacement and expected caret. Behind the range, 10 shifts
// by 2 - 4 to 8; inside it, 5 goes to the end of the new text, 4 + 2 = 6.
it.each([
  [10, 4, 5, 'A', 10],
  [10, 4, 8, 'ab', 8],
  [5, 4, 8, 'ab', 6],
  [3, 4, 8, 'ab', 3],
])(
  'moves a caret at %i with a replacement of %i to %i',
  (caret, startOffset, endOffset, text, expected) => {
    expect(getCorrectedCaretOffset(caret, { startOffset, endOffset }, text)).toBe(expected);
  },
);
