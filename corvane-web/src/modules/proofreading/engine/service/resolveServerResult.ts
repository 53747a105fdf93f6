/*
 * Turns the service's answer for one slice into matches and coverage for the editor. Offsets are
 * mapped from the slice to the block first, because the later steps compare them with the block's
 * text and protected ranges. Checked ranges outside the slice are discarded, then issues outside
 * the remaining ones, and what is left is widened to whole words with a correction to fit. Finally
 * the slice's own coverage and invalidation ranges are attached to the result.
 */
import type { ProofreadingIssue } from 'corvane-request-routes';
import {
  isEditorProofreadingRangeProtected,
  isRangeCoveredByCheckedRanges,
  isRangeInside,
  isRangeWithinTextBounds,
} from '../ranges.ts';
import type {
  EditorProofreadingBlockSnapshot,
  EditorProofreadingCheckerResult,
  EditorProofreadingCheckRequest,
  EditorProofreadingCoverage,
  EditorProofreadingIssueMatch,
  EditorProofreadingRange,
} from '../types.ts';
import { resolveServerIssueReplacementRange } from './issueReplacementRange.ts';
import type { EditorProofreadingServerSlice } from './serverSlices.ts';

/** What the service found in a slice. */
export interface EditorProofreadingServerCheckBlockResult {
  /**
   * Offsets count from the slice's start until they are mapped, and from the block's start
   * afterwards.
   */
  readonly issues: readonly ProofreadingIssue[];
  /** What the service examined completely. */
  readonly checkedRanges: readonly EditorProofreadingRange[];
}

/** Turns offsets that count from the slice's start into those of the block. */
export function mapOkServerCheckBlockResultToEditorCoordinates({
  result,
  slice,
}: {
  result: EditorProofreadingServerCheckBlockResult;
  slice: EditorProofreadingServerSlice;
}): EditorProofreadingServerCheckBlockResult {
  // For a slice at 120 whose own range starts at 0, the shift is 120, and an issue from 5 to 8
  // moves to 125 to 128. Mapping a result twice would shift it twice.
  const shift = slice.editorTextRange.start - slice.block.range.start;
  if (shift === 0) return result;
  return {
    ...result,
    issues: result.issues.map((issue) => ({
      ...issue,
      start: issue.start + shift,
      end: issue.end + shift,
    })),
    checkedRanges: result.checkedRanges.map(({ start, end }) => ({
      start: start + shift,
      end: end + shift,
    })),
  };
}

export function isValidServerIssue(
  issue: ProofreadingIssue,
  { snapshot: { text, protectedRanges } }: EditorProofreadingCheckRequest,
  checkedRanges: readonly EditorProofreadingRange[],
): boolean {
  return (
    isRangeWithinTextBounds(issue, text.length) &&
    isRangeCoveredByCheckedRanges(issue, checkedRanges) &&
    !isEditorProofreadingRangeProtected(issue, protectedRanges)
  );
}

/**
 * Creates the issue that users see. The correction is for the issue's own range: the rest of a widened
 * range is put around it, and what the widened range leaves out at the end is cut off.
 */
function toIssueMatch(
  issue: ProofreadingIssue,
  snapshot: EditorProofreadingBlockSnapshot,
): EditorProofreadingIssueMatch | undefined {
  // Whole words rather than sentences: the rest of the sentence keeps its formatting and links.
  const replacement = resolveServerIssueReplacementRange(issue, 'word', snapshot);
  if (!replacement) return undefined;
  const { text, protectedRanges } = snapshot;
  const { start } = replacement.expandedRange;
  let { end } = replacement.expandedRange;
  let { correction } = issue;
  // Empty if the widened range reaches the issue's end; the correction then stays as it is. For
  // "teh " corrected to "the ", the widened range ends at 3, the tail is a space and the
  // correction becomes "the".
  const tail = text.slice(end, issue.end);
  if (correction.endsWith(tail)) correction = correction.slice(0, correction.length - tail.length);
  else end = issue.end;

  // With "unhapy" and an issue from 2 to 6 corrected to "happy", this puts "un" in front. If the
  // range ends before the issue does, the last slice is empty, so nothing is added twice.
  const match = {
    type: issue.type,
    start,
    end,
    original: text.slice(start, end),
    correction: text.slice(start, issue.start) + correction + text.slice(issue.end, end),
  };
  // The issue itself was tested before, but widening may have reached protected text.
  const isUsable =
    match.correction !== match.original &&
    !isEditorProofreadingRangeProtected(match, protectedRanges);
  return isUsable ? match : undefined;
}

function resolveOkServerCheckBlockResult({
  result,
  request,
  editorTextRange,
}: {
  result: EditorProofreadingServerCheckBlockResult;
  request: EditorProofreadingCheckRequest;
  editorTextRange: EditorProofreadingRange;
}): EditorProofreadingCheckerResult {
  // Issues are tested against this filtered list, so dropping a range also drops the issues that
  // only it covered.
  const checkedRanges = result.checkedRanges.filter(
    (range) => range.start <= range.end && isRangeInside(range, editorTextRange),
  );
  return {
    matches: result.issues
      .filter((issue) => isValidServerIssue(issue, request, checkedRanges))
      .flatMap((issue) => toIssueMatch(issue, request.snapshot) ?? []),
    coverage: checkedRanges.map((range) => ({ checkedRange: range, invalidationRange: range })),
  };
}

/** Turns a slice's result, in the block's offsets, into issues and coverage. */
export function resolveMappedOkServerCheckBlockResult({
  result,
  request,
  slice,
}: {
  result: EditorProofreadingServerCheckBlockResult;
  request: EditorProofreadingCheckRequest;
  slice: EditorProofreadingServerSlice;
}): EditorProofreadingCheckerResult {
  const { block, editorTextRange, coverageRange, invalidationRange } = slice;
  const { matches, coverage } = resolveOkServerCheckBlockResult({
    result,
    request,
    editorTextRange,
  });
  // Separators were not sent, so they count as checked only once all of the sent text is. If 0 to
  // 10 was sent and the slice answers for 0 to 11, a full check covers 0 to 11, but one of 0 to 6
  // covers just that.
  const isComplete = isRangeCoveredByCheckedRanges(
    editorTextRange,
    coverage.map(({ checkedRange }) => checkedRange),
  );
  const covered: EditorProofreadingCoverage[] = isComplete
    ? [{ checkedRange: coverageRange, invalidationRange }]
    : coverage.map(({ checkedRange }) => ({ checkedRange, invalidationRange }));
  // A match depends on the slice's whole text, not only on its own range, so an edit elsewhere in
  // the slice voids it too.
  return {
    matches: matches.map((match) => ({
      ...match,
      checkText: block.text,
      dependencyRange: coverageRange,
      invalidationRange,
    })),
    coverage: covered,
  };
}
