import { findTextChange } from 'corvane-utils';
import { isSameRange } from './ranges.ts';
import type {
  EditorProofreadingBlockSnapshot,
  EditorProofreadingProtectedRange,
  EditorProofreadingRange,
} from './types.ts';

export interface EditorProofreadingTextDiff {
  /** What changed, in the previous text. */
  readonly rangeBefore: EditorProofreadingRange;
  /** The same in the next text. It has the same start. */
  readonly rangeAfter: EditorProofreadingRange;
  /** How much longer the next text is. */
  readonly delta: number;
}

/** Finds the one range outside of which two texts are equal. */
export function diffEditorProofreadingTextRange(
  previousText: string,
  nextText: string,
): EditorProofreadingTextDiff {
  const { start, endBefore, endAfter } = findTextChange(previousText, nextText);
  return {
    rangeBefore: { start, end: endBefore },
    rangeAfter: { start, end: endAfter },
    delta: nextText.length - previousText.length,
  };
}

/**
 * Finds what changed between two versions of a block. If the text is the same, it is the part whose
 * protection differs, since verdicts depend on that too.
 */
export function diffBlockSnapshots(
  previous: EditorProofreadingBlockSnapshot,
  next: EditorProofreadingBlockSnapshot,
): EditorProofreadingTextDiff {
  if (previous.text !== next.text) {
    return diffEditorProofreadingTextRange(previous.text, next.text);
  }
  const changed = [
    ...findRangesMissingIn(next.protectedRanges, previous.protectedRanges),
    ...findRangesMissingIn(previous.protectedRanges, next.protectedRanges),
  ];
  const end = Math.max(...changed.map((range) => range.end), 0);
  const range = { start: Math.min(...changed.map(({ start }) => start), end), end };
  return { rangeBefore: range, rangeAfter: range, delta: 0 };
}

function findRangesMissingIn(
  others: readonly EditorProofreadingProtectedRange[] = [],
  ranges: readonly EditorProofreadingProtectedRange[] = [],
): EditorProofreadingProtectedRange[] {
  return ranges.filter(
    (range) => !others.some((other) => isSameRange(range, other) && range.kind === other.kind),
  );
}

/** Moves a range to the next text. It grows to hold all of a change that it overlaps. */
export function moveRangeOverDiff(
  { start, end }: EditorProofreadingRange,
  { rangeBefore, rangeAfter, delta }: EditorProofreadingTextDiff,
): EditorProofreadingRange {
  return {
    start: start >= rangeBefore.end ? start + delta : Math.min(start, rangeAfter.start),
    end: end >= rangeBefore.end ? end + delta : end > rangeBefore.start ? rangeAfter.end : end,
  };
}
