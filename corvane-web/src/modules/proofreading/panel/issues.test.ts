import { expect, it } from 'vitest';
import { compactProofreadingIssueOriginalText } from './issueDisplay.ts';
import {
  getPopoverAnchorPosition,
  getPopoverAnchorRect,
  resolvePopoverAnchor,
} from './popoverGeometry.ts';

const range = (start: number) => ({ blockId: 'a', blockHash: 'h', start, end: start + 4 });
const rect = (left: number, top = 0) => ({ top, left, width: 30, height: 20 });

it('anchors the popover at the word nearest to the click on its line', () => {
  const words = [
    { range: range(0), rects: [rect(0)] },
    { range: range(5), rects: [rect(40), rect(0, 20)] },
  ];
  const anchorAt = (clientX: number, clientY: number) =>
    resolvePopoverAnchor('1', { words, fragments: [] }, { clientX, clientY })?.start;
  expect(anchorAt(60, 5)).toBe(5);
  expect(anchorAt(35, 5)).toBe(0);
  expect(anchorAt(200, 30)).toBe(5);
  expect(anchorAt(0, 90)).toBeUndefined();
});

it('places the popover under the first line of a word, inside the editor', () => {
  const anchor = getPopoverAnchorRect([rect(90, 100), rect(120, 102), rect(10, 130)], {
    top: 50,
    left: 10,
  });
  expect(anchor).toEqual({ top: 50, left: 80, width: 60, height: 22 });
  const place = (width: number) => getPopoverAnchorPosition(rect(500), width, 280).left;
  expect([place(1000), place(600), place(200)]).toEqual([500, 312, 8]);
});

it('shortens long texts between words', () => {
  const short = 'a'.repeat(80);
  expect(compactProofreadingIssueOriginalText(short)).toBe(short);
  const words = compactProofreadingIssueOriginalText('word '.repeat(40).trim());
  expect(words).toMatch(/^(word )+… (word ?)+$/);
  expect(compactProofreadingIssueOriginalText('语'.repeat(90))).toMatch(/^语{44} … 语{28}$/);
});
