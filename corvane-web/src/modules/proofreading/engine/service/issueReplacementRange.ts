/*
 * Finds the text that a service issue's correction replaces and the wider range to show for it.
 * Issues take one of two paths: an empty range is an insertion and is placed inside a surrounding
 * word or sentence, while any other is first trimmed at its end and then widened. In word scope, a
 * trimmed range containing whitespace is widened at both ends separately, and one without it grows
 * around a single word. Ranges are offsets into the snapshot's text with an exclusive end, and
 * undefined means that the issue can't be shown.
 */
import type { ProofreadingIssue } from 'corvane-request-routes';
import { isCjkSentenceEnder, isEnglishEndMark, isWhitespaceCharacter } from '../characters.ts';
import { expandEditorProofreadingRange } from '../expandRange.ts';
import { isRangeInside } from '../ranges.ts';
import { getEditorProofreadingSentenceRangeAtOffset } from '../sentenceScanning.ts';
import type { EditorProofreadingBlockSnapshot, EditorProofreadingRange } from '../types.ts';
import {
  findWordStart,
  getEditorProofreadingVisibleWordRangeContainingOffset,
  getEditorProofreadingWordRangeAtInsertionOffset,
  isEditorProofreadingWordBoundaryAt,
} from '../words.ts';

/** Whether an issue is widened to whole words or to its sentence. */
export type EditorProofreadingExpansionScope = 'word' | 'sentence';

export interface EditorProofreadingIssueReplacementRange {
  /** What the service's correction replaces, without whitespace at its end. */
  readonly issueCoreRange: EditorProofreadingRange;
  /** What users see underlined, and what an accepted correction replaces. */
  readonly expandedRange: EditorProofreadingRange;
}

export function isServerInsertionIssue({ start, end }: ProofreadingIssue): boolean {
  return start === end;
}

/** Widens an issue to a readable unit; undefined if there is none around it. */
export function resolveServerIssueReplacementRange(
  issue: ProofreadingIssue,
  expansionScope: EditorProofreadingExpansionScope,
  snapshot: EditorProofreadingBlockSnapshot,
): EditorProofreadingIssueReplacementRange | undefined {
  // Insertions must branch off before the trimming, which returns undefined for an empty range and
  // would lose them.
  if (isServerInsertionIssue(issue)) {
    return resolveInsertionIssueReplacementRange(issue, expansionScope, snapshot);
  }
  const issueCoreRange = trimIssueRangeTrailingWhitespace(issue, snapshot.text);
  return (
    issueCoreRange &&
    resolveNonInsertionIssueReplacementRange(issue, issueCoreRange, expansionScope, snapshot)
  );
}

/**
 * Only the end moves: a range from 4 to 8 over "teh " becomes 4 to 7. A range of nothing but
 * whitespace gives undefined, which drops the issue.
 */
function trimIssueRangeTrailingWhitespace(
  { start, end }: EditorProofreadingRange,
  text: string,
): EditorProofreadingRange | undefined {
  let coreEnd = end;
  while (coreEnd > start && isWhitespaceCharacter(text[coreEnd - 1])) coreEnd -= 1;
  return coreEnd > start ? { start, end: coreEnd } : undefined;
}

function resolveInsertionIssueReplacementRange(
  { start, end }: ProofreadingIssue,
  expansionScope: EditorProofreadingExpansionScope,
  snapshot: EditorProofreadingBlockSnapshot,
): EditorProofreadingIssueReplacementRange | undefined {
  const issueCoreRange = { start, end };
  const expandedRange =
    expansionScope === 'sentence'
      ? getEditorProofreadingSentenceRangeAtOffset(snapshot, start)
      : getEditorProofreadingWordRangeAtInsertionOffset(snapshot, start);
  // An empty range would leave nothing to underline, and one that misses the insertion point could
  // not hold the correction.
  const isUsable =
    expandedRange &&
    expandedRange.start < expandedRange.end &&
    isRangeInside(issueCoreRange, expandedRange);
  return isUsable ? { issueCoreRange, expandedRange } : undefined;
}

function resolveNonInsertionIssueReplacementRange(
  issue: ProofreadingIssue,
  issueCoreRange: EditorProofreadingRange,
  expansionScope: EditorProofreadingExpansionScope,
  snapshot: EditorProofreadingBlockSnapshot,
): EditorProofreadingIssueReplacementRange | undefined {
  // Sentence scope widens the issue as the service sent it, while word scope works from the
  // trimmed range.
  const expandedRange =
    expansionScope === 'sentence'
      ? expandEditorProofreadingRange(issue, 'sentence', snapshot)
      : resolveWordIssueReplacementRange(issue, issueCoreRange, snapshot);
  return expandedRange && { issueCoreRange, expandedRange };
}

function resolveWordIssueReplacementRange(
  issue: ProofreadingIssue,
  coreRange: EditorProofreadingRange,
  snapshot: EditorProofreadingBlockSnapshot,
): EditorProofreadingRange | undefined {
  // Whitespace at the start was not trimmed, so " cat" counts as several tokens although it holds
  // one word.
  const hasSeveralTokens = /\s/.test(snapshot.text.slice(coreRange.start, coreRange.end));
  return hasSeveralTokens
    ? resolveMultiTokenWordIssueReplacementRange(issue, coreRange, snapshot)
    : resolveSingleTokenWordIssueReplacementRange(coreRange, snapshot);
}

/** Takes the whole word, with the end marks behind it that the issue spans. */
function resolveSingleTokenWordIssueReplacementRange(
  coreRange: EditorProofreadingRange,
  snapshot: EditorProofreadingBlockSnapshot,
): EditorProofreadingRange | undefined {
  const word = getEditorProofreadingVisibleWordRangeContainingOffset(snapshot, coreRange.start);
  // Without a word here the issue is dropped, whereas the path for several tokens falls back to
  // the issue's own range.
  if (!word) return undefined;
  const { text } = snapshot;
  let { end } = word;
  // For a word from 0 to 3 and an issue up to 4, an end mark at 3 moves the end to 4. The loop
  // stops at the first other character, so the result can end before the issue does.
  while (end < coreRange.end && (isEnglishEndMark(text[end]) || isCjkSentenceEnder(text[end]))) {
    end += 1;
  }
  return { start: word.start, end };
}

function resolveMultiTokenWordIssueReplacementRange(
  { correction }: ProofreadingIssue,
  coreRange: EditorProofreadingRange,
  snapshot: EditorProofreadingBlockSnapshot,
): EditorProofreadingRange {
  // The word to the left is tried only if none contains the start. In "some thing", an issue from
  // 4 to 10 corrected to "thing" starts at the space; if no word is found there, the range starts
  // at 0 and the full correction can become "something".
  const first =
    getEditorProofreadingVisibleWordRangeContainingOffset(snapshot, coreRange.start) ??
    getBoundaryLeftWordRangeForCorrection(coreRange, correction, snapshot);
  // The end is exclusive, so the last character is one before it. The trimmed range is never
  // empty, which keeps this offset inside it.
  const last = getEditorProofreadingVisibleWordRangeContainingOffset(snapshot, coreRange.end - 1);
  // Each side falls back on its own: an issue from 3 to 8 across words at 0 to 5 and 6 to 11 gives
  // 0 to 11, and without a last word it would give 0 to 8.
  return { start: first?.start ?? coreRange.start, end: last?.end ?? coreRange.end };
}

/** A correction that replaces the space behind a word by letters belongs to that word. */
function getBoundaryLeftWordRangeForCorrection(
  { start }: EditorProofreadingRange,
  correction: string,
  { text, protectedRanges }: EditorProofreadingBlockSnapshot,
): EditorProofreadingRange | undefined {
  const isBehindWord =
    start > 0 &&
    isWhitespaceCharacter(text[start]) &&
    !isEditorProofreadingWordBoundaryAt(text, start - 1, protectedRanges);
  // A correction that begins with a boundary, such as a space, keeps the words apart, so the left
  // word stays out of the range.
  if (!isBehindWord || isEditorProofreadingWordBoundaryAt(correction, 0)) return undefined;
  return { start: findWordStart(text, start, protectedRanges), end: start };
}
