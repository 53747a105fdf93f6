import type { EditorProofreadingProtectedRange, EditorProofreadingRange } from './types.ts';

/** Limits an offset to the text. */
export function clampOffset(offset: number, textLength: number): number {
  return Math.min(Math.max(offset, 0), textLength);
}

export function normalizeEditorProofreadingRange(
  range: EditorProofreadingRange,
  textLength: number,
): EditorProofreadingRange {
  const start = clampOffset(range.start, textLength);
  return { start, end: Math.max(start, clampOffset(range.end, textLength)) };
}

/** Ranges that only touch don't overlap. */
export function isEditorProofreadingRangeOverlapped(
  a: EditorProofreadingRange,
  b: EditorProofreadingRange,
): boolean {
  return a.start < b.end && b.start < a.end;
}

export function isRangeInside(
  inner: EditorProofreadingRange,
  outer: EditorProofreadingRange,
): boolean {
  return inner.start >= outer.start && inner.end <= outer.end;
}

export function isRangeWithinTextBounds(
  { start, end }: EditorProofreadingRange,
  textLength: number,
): boolean {
  return start >= 0 && start <= end && end <= textLength;
}

export function isSameRange(a: EditorProofreadingRange, b: EditorProofreadingRange): boolean {
  return a.start === b.start && a.end === b.end;
}

export function isEditorProofreadingRangeProtected(
  range: EditorProofreadingRange,
  protectedRanges: readonly EditorProofreadingProtectedRange[] = [],
): boolean {
  return protectedRanges.some((each) => isEditorProofreadingRangeOverlapped(range, each));
}

/** Finds the protected range that holds an offset; the ranges are sorted and don't overlap. */
export function findContainingProtectedRange(
  offset: number,
  protectedRanges: readonly EditorProofreadingProtectedRange[] = [],
): EditorProofreadingProtectedRange | undefined {
  let low = 0;
  let high = protectedRanges.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    const range = protectedRanges[middle];
    if (!range) return undefined;
    if (range.end <= offset) low = middle + 1;
    else if (range.start > offset) high = middle;
    else return range;
  }
  return undefined;
}

export function isInsideEditorProofreadingProtectedRange(
  offset: number,
  protectedRanges?: readonly EditorProofreadingProtectedRange[],
): boolean {
  return findContainingProtectedRange(offset, protectedRanges) !== undefined;
}

export function getContainingProtectedRange(
  { protectedRanges }: { protectedRanges?: readonly EditorProofreadingProtectedRange[] },
  offset: number,
): EditorProofreadingProtectedRange | undefined {
  return findContainingProtectedRange(offset, protectedRanges);
}

/**
 * Whether checked ranges, taken together, hold a range without a gap. An empty range must lie in
 * one of them.
 */
export function isRangeCoveredByCheckedRanges(
  range: EditorProofreadingRange,
  checkedRanges: readonly EditorProofreadingRange[],
): boolean {
  if (range.start > range.end) return false;
  if (range.start === range.end) return checkedRanges.some((each) => isRangeInside(range, each));

  const reaching = checkedRanges
    .filter(({ start, end }) => end > range.start && start < range.end)
    .sort((a, b) => a.start - b.start || a.end - b.end);
  let cursor = range.start;
  for (const { start, end } of reaching) {
    if (end <= cursor) continue;
    if (start > cursor) return false;
    cursor = end;
    if (cursor >= range.end) return true;
  }
  return false;
}
