/*
 * Checks that examined ranges move with their text after an edit, and that fresh entries merge
 * with old ones. Ranges are written as plain pairs of offsets, which one helper turns into
 * coverage entries for input and expectation alike.
 */
import { expect, it } from 'vitest';
import { appendCoverage, rebaseCoverage } from './rebase.ts';
import { createSnapshot } from './testing/createSnapshot.ts';
import { diffEditorProofreadingTextRange } from './textDiff.ts';

type Bounds = [start: number, end: number];

/**
 * Without a second pair the guarded text is the examined text itself, so a change that merely
 * touches its edge doesn't void the entry.
 */
const cover = ([start, end]: Bounds, [guardStart, guardEnd]: Bounds = [start, end]) => ({
  checkedRange: { start, end },
  invalidationRange: { start: guardStart, end: guardEnd },
});

it.each<[string, string, string, Bounds[], Bounds[]]>([
  [
    'moves what follows',
    'One. Two.',
    'One. And Two.',
    [
      [0, 5],
      [5, 9],
    ],
    [
      [0, 5],
      [9, 13],
    ],
  ],
  [
    'drops what changed',
    'One. Two.',
    'One. Too.',
    [
      [0, 5],
      [5, 9],
    ],
    [[0, 5]],
  ],
  ['keeps what ends before typed text', 'One. ', 'One. T', [[0, 5]], [[0, 5]]],
  [
    'joins empty ranges that meet',
    'One, two',
    'One two',
    [
      [3, 3],
      [4, 4],
      [4, 8],
    ],
    [
      [3, 3],
      [3, 7],
    ],
  ],
])('%s', (_, before, after, coverage, expected) => {
  const moved = rebaseCoverage(
    coverage.map((bounds) => cover(bounds)),
    createSnapshot(after),
    diffEditorProofreadingTextRange(before, after),
  );
  expect(moved).toEqual(expected.map((bounds) => cover(bounds)));
});

it('examines a sentence again when the word before it becomes an abbreviation', () => {
  const rebase = (before: string, after: string) => {
    const coverage = [cover([4, 8], [0, 8])];
    const diff = diffEditorProofreadingTextRange(before, after);
    return rebaseCoverage(coverage, createSnapshot(after), diff).length;
  };
  // The letter typed at 0 touches the start of the guard, which lies before the examined 4, so the
  // entry goes. Text added at 8 touches only the end, where guard and examined range stop
  // together, so it stays.
  expect(rebase('tc. Yes.', 'etc. Yes.')).toBe(0);
  expect(rebase('tc. Yes.', 'tc. Yes. No')).toBe(1);
});

it('replaces the entry for the same range in its place', () => {
  const [first, second, third] = [cover([0, 2]), cover([2, 4]), cover([4, 6])];
  const fresh = cover([0, 2], [0, 4]);
  expect(appendCoverage([first, second], [third, fresh])).toEqual([fresh, second, third]);
});
