import {
  isEditorProofreadingRangeOverlapped,
  isEditorProofreadingRangeProtected,
  isRangeInside,
  isRangeWithinTextBounds,
} from './ranges.ts';
import type { EditorProofreadingTextDiff } from './textDiff.ts';
import type {
  EditorProofreadingBlockSnapshot,
  EditorProofreadingCheckRequest,
  EditorProofreadingCoverage,
  EditorProofreadingIssueCandidate,
  EditorProofreadingIssueMatch,
  EditorProofreadingRange,
  EditorProofreadingTextAnchor,
} from './types.ts';

/** Characters that make another word of the word they are typed next to. */
const wordContextCharacter = /[\p{L}\p{M}\p{N}_'’-]/u;

/** Tells whether a change touches the start or the end of a range from outside. */
export function getTouchedCandidateBoundary(
  { start, end }: EditorProofreadingRange,
  changedRange: EditorProofreadingRange,
): { start: boolean; end: boolean } {
  return { start: changedRange.end === start, end: changedRange.start === end };
}

export function isTextAnchorWordContextChanged(
  text: string,
  previousCandidateRange: EditorProofreadingRange,
  nextCandidateRange: EditorProofreadingRange,
  changedRange: EditorProofreadingRange,
): boolean {
  const touched = getTouchedCandidateBoundary(previousCandidateRange, changedRange);
  return (
    (touched.start && wordContextCharacter.test(text[nextCandidateRange.start - 1] ?? '')) ||
    (touched.end && wordContextCharacter.test(text[nextCandidateRange.end] ?? ''))
  );
}

/** Whether a change has made one word of the text at an edge of a range and its neighbour. */
function isEdgeWordChanged(
  text: string,
  previousRange: EditorProofreadingRange,
  { start, end }: EditorProofreadingRange,
  changedRange: EditorProofreadingRange,
): boolean {
  const touched = getTouchedCandidateBoundary(previousRange, changedRange);
  const isInsideWord = (index: number) =>
    wordContextCharacter.test(text[index - 1] ?? '') &&
    wordContextCharacter.test(text[index] ?? '');
  return (touched.start && isInsideWord(start)) || (touched.end && isInsideWord(end));
}

function shiftRange(
  range: EditorProofreadingRange,
  { rangeBefore, delta }: EditorProofreadingTextDiff,
): EditorProofreadingRange {
  if (range.start < rangeBefore.end || delta === 0) return range;
  return { start: range.start + delta, end: range.end + delta };
}

/** Moves a range along with its text; undefined if the text itself changed. */
export function rebaseDependencyRange(
  range: EditorProofreadingRange | undefined,
  { text }: EditorProofreadingBlockSnapshot,
  diff: EditorProofreadingTextDiff,
): EditorProofreadingRange | undefined {
  if (!range || isEditorProofreadingRangeOverlapped(range, diff.rangeBefore)) return undefined;
  const moved = shiftRange(range, diff);
  return isRangeWithinTextBounds(moved, text.length) ? moved : undefined;
}

/** Moves an anchor along with its text; undefined if it no longer marks the same words. */
export function rebaseTextAnchor(
  anchor: EditorProofreadingTextAnchor,
  { text, hash, protectedRanges }: EditorProofreadingBlockSnapshot,
  diff: EditorProofreadingTextDiff,
): EditorProofreadingTextAnchor | undefined {
  if (isEditorProofreadingRangeOverlapped(anchor, diff.rangeBefore)) return undefined;
  const moved = shiftRange(anchor, diff);
  const isLost =
    !isRangeWithinTextBounds(moved, text.length) ||
    isTextAnchorWordContextChanged(text, anchor, moved, diff.rangeBefore) ||
    isEditorProofreadingRangeProtected(moved, protectedRanges) ||
    text.slice(moved.start, moved.end) !== anchor.original;
  return isLost ? undefined : { ...anchor, ...moved, blockHash: hash };
}

/**
 * Whether a change voids a verdict. A change at an edge of the guarded text counts if that text
 * reaches beyond what was examined: then it is there because its words matter as a whole.
 */
export function isEditorProofreadingInvalidationRangeTouched(
  invalidationRange: EditorProofreadingRange,
  dependentRange: EditorProofreadingRange,
  changedRange: EditorProofreadingRange,
): boolean {
  if (isEditorProofreadingRangeOverlapped(invalidationRange, changedRange)) return true;
  const touched = getTouchedCandidateBoundary(invalidationRange, changedRange);
  return (
    (touched.start && invalidationRange.start < dependentRange.start) ||
    (touched.end && invalidationRange.end > dependentRange.end)
  );
}

/** Moves issues along with their text, without those that the change voids. */
export function rebaseIssueCandidates(
  candidates: readonly EditorProofreadingIssueCandidate[],
  snapshot: EditorProofreadingBlockSnapshot,
  diff: EditorProofreadingTextDiff,
): EditorProofreadingIssueCandidate[] {
  return candidates.flatMap((candidate) => {
    const { dependencyRange, invalidationRange } = candidate;
    const isVoided =
      invalidationRange &&
      isEditorProofreadingInvalidationRangeTouched(
        invalidationRange,
        dependencyRange ?? candidate.anchor,
        diff.rangeBefore,
      );
    if (isVoided) return [];

    const movedDependency = rebaseDependencyRange(dependencyRange, snapshot, diff);
    const movedInvalidation = rebaseDependencyRange(invalidationRange, snapshot, diff);
    const anchor = rebaseTextAnchor(candidate.anchor, snapshot, diff);
    if (!anchor) return [];
    if (dependencyRange && !movedDependency) return [];
    if (invalidationRange && !movedInvalidation) return [];
    return {
      ...candidate,
      anchor,
      ...(movedDependency && { dependencyRange: movedDependency }),
      ...(movedInvalidation && { invalidationRange: movedInvalidation }),
    };
  });
}

/** Moves the issues of all checkers. */
export function rebaseCandidates<
  Entry extends {
    readonly candidatesByCheckerId: ReadonlyMap<
      string,
      readonly EditorProofreadingIssueCandidate[]
    >;
  },
>(
  blockEntry: Entry,
  snapshot: EditorProofreadingBlockSnapshot,
  diff: EditorProofreadingTextDiff,
): Entry {
  const moved = Array.from(
    blockEntry.candidatesByCheckerId,
    ([checkerId, candidates]) =>
      [checkerId, rebaseIssueCandidates(candidates, snapshot, diff)] as const,
  );
  return { ...blockEntry, candidatesByCheckerId: new Map(moved) };
}

/**
 * Moves what is known to be examined along with its text, without what has to be examined again. A
 * long text has an entry for each word, so that those before the change are kept as they are.
 */
export function rebaseCoverage(
  coverage: readonly EditorProofreadingCoverage[],
  { text }: EditorProofreadingBlockSnapshot,
  diff: EditorProofreadingTextDiff,
): EditorProofreadingCoverage[] {
  const moved: EditorProofreadingCoverage[] = [];
  // Only empty ranges can meet when the text between them goes.
  const emptyStarts = new Set<number>();
  for (const entry of coverage) {
    const { checkedRange, invalidationRange } = entry;
    if (invalidationRange.end < diff.rangeBefore.start && checkedRange.start < checkedRange.end) {
      moved.push(entry);
      continue;
    }
    if (
      isEditorProofreadingInvalidationRangeTouched(
        invalidationRange,
        checkedRange,
        diff.rangeBefore,
      )
    ) {
      continue;
    }
    const movedChecked = shiftRange(checkedRange, diff);
    const movedInvalidation =
      invalidationRange === checkedRange ? movedChecked : shiftRange(invalidationRange, diff);
    const isEmpty = movedChecked.start === movedChecked.end;
    const isValid =
      isRangeWithinTextBounds(movedChecked, text.length) &&
      isRangeInside(movedChecked, movedInvalidation) &&
      movedInvalidation.end <= text.length &&
      !isEdgeWordChanged(text, checkedRange, movedChecked, diff.rangeBefore) &&
      !(isEmpty && emptyStarts.has(movedChecked.start));
    if (!isValid) continue;
    if (isEmpty) emptyStarts.add(movedChecked.start);
    moved.push({ checkedRange: movedChecked, invalidationRange: movedInvalidation });
  }
  return moved;
}

export function isValidCoverage(
  { checkedRange, invalidationRange }: EditorProofreadingCoverage,
  { snapshot, range }: EditorProofreadingCheckRequest,
): boolean {
  return (
    checkedRange.start <= checkedRange.end &&
    isRangeInside(checkedRange, range) &&
    isRangeInside(checkedRange, invalidationRange) &&
    isRangeWithinTextBounds(invalidationRange, snapshot.text.length)
  );
}

export function isValidIssueMatchInvalidationRange(
  match: EditorProofreadingIssueMatch,
  { text }: EditorProofreadingBlockSnapshot,
): boolean {
  const { dependencyRange = match, invalidationRange } = match;
  return (
    !invalidationRange ||
    (isRangeWithinTextBounds(invalidationRange, text.length) &&
      isRangeInside(dependencyRange, invalidationRange))
  );
}

/** A fresh entry replaces the one for the same range. */
export function appendCoverage(
  existingCoverage: readonly EditorProofreadingCoverage[],
  freshCoverage: readonly EditorProofreadingCoverage[],
): EditorProofreadingCoverage[] {
  const getKey = ({ checkedRange }: EditorProofreadingCoverage) =>
    checkedRange.start * 2 ** 26 + checkedRange.end;
  const fresh = new Map(freshCoverage.map((entry) => [getKey(entry), entry]));
  const updated = existingCoverage.map((entry) => {
    const key = getKey(entry);
    const replacement = fresh.get(key);
    if (replacement) fresh.delete(key);
    return replacement ?? entry;
  });
  return [...updated, ...fresh.values()];
}
