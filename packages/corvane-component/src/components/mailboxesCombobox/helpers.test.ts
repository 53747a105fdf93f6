/*
 * Checks the pure helpers of the recipient field: which tags a collapsed field shows, which boxes
 * a mouse marks, and what a drag payload carries. Tables of short strings stand for whole lists,
 * so each row reads as before, after and expected result.
 */
import { describe, expect, it } from 'vitest';
import { followRetainedKeys, getCollapsedVisibleMailboxes } from './collapsedMailboxes.ts';
import { parseDragPayload, writeDragPayload } from './dragPayload.ts';
import { hasTextSelectLikeIntersection } from './hasTextSelectLikeIntersection.ts';

/**
 * Each character becomes one address: 'AB' gives two mailboxes, A and B.
 */
const list = (keys: string) => [...keys].map((addr) => ({ addr, name: '' }));

describe('a collapsed field', () => {
  // With room for three, an added F takes one place and leaves two for the first tags: ABF. Four
  // additions fill all three places with the latest, GHI. Filling an empty list or reordering one
  // counts as no addition, so the first three show.
  it.each([
    ['ABCDE', 'ABCDEF', 'ABF'],
    ['ABCDE', 'ABCDEFGHI', 'GHI'],
    ['', 'ABCDE', 'ABC'],
    ['ABCDE', 'AxCDE', 'AxC'],
    ['ABCDE', 'EABCD', 'EAB'],
    ['ABC', 'ABC', 'ABC'],
  ])('that goes from %s to %s shows %s', (before, after, shown) => {
    const retained = followRetainedKeys([], list(before), list(after));
    const visible = getCollapsedVisibleMailboxes(list(after), retained, 3);
    expect(visible.map(({ addr }) => addr).join('')).toBe(shown);
  });

  it('keeps a new entry in sight when it is corrected', () => {
    const retained = followRetainedKeys([], list('ABCDE'), list('ABCDEx'));
    expect(followRetainedKeys(retained, list('ABCDEx'), list('ABCDEy'))).toEqual(['y']);
  });
});

describe('marking with the mouse', () => {
  // Three lines of three tags, each 40 wide and 20 high, 10 apart.
  const tags = [0, 1, 2].flatMap((line) =>
    [0, 1, 2].map((column) => ({
      key: `${'abc'[line]}${column}`,
      box: {
        top: line * 30,
        bottom: line * 30 + 20,
        left: column * 50,
        right: column * 50 + 40,
      },
    })),
  );

  // Line b spans 30 to 50 in height, so the points at 42 and 38 are both on it, and only b1 (50 to
  // 90) lies between 45 and 95. The last row runs through the gap from 20 to 30 and touches
  // nothing.
  it.each([
    ['over three lines', { x: 45, y: 10 }, { x: 70, y: 70 }, 'a1 a2 b0 b1 b2 c0 c1'],
    ['backwards', { x: 70, y: 70 }, { x: 45, y: 10 }, 'a1 a2 b0 b1 b2 c0 c1'],
    ['within a line', { x: 45, y: 42 }, { x: 95, y: 38 }, 'b1'],
    ['straight back', { x: 95, y: 40 }, { x: 30, y: 40 }, 'b0 b1'],
    ['between two lines', { x: 0, y: 22 }, { x: 150, y: 28 }, ''],
  ])('%s', (_, from, to, marked) => {
    const keys = tags.filter(({ box }) => hasTextSelectLikeIntersection(box, from, to));
    expect(keys.map(({ key }) => key).join(' ')).toBe(marked);
  });
});

describe('a drag', () => {
  it('carries names as they are', () => {
    const mailboxes = [{ addr: 'rd@x.example', name: 'R&D <"new">' }];
    expect(parseDragPayload(writeDragPayload(mailboxes))).toEqual(mailboxes);
  });

  // One bad entry voids the whole payload: the last text has a valid first mailbox, but its second
  // lacks a name.
  it.each(['', 'ann@x.example', 'null', '{}', '[null]', '[{"addr":"a","name":""},{"addr":"b"}]'])(
    'of %j carries nothing',
    (text) => {
      expect(parseDragPayload(text)).toEqual([]);
    },
  );
});
