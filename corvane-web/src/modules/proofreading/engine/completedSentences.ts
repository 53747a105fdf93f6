import {
  isCjkSentenceEnder,
  isEditorProofreadingSentenceBoundaryCharacter,
  isEditorProofreadingSentenceEndDecorationCharacter,
  isWhitespaceCharacter,
} from './characters.ts';
import { isEditorProofreadingEnglishSentenceBoundaryAt } from './englishSentenceBoundary.ts';
import {
  isInsideEditorProofreadingProtectedRange,
  normalizeEditorProofreadingRange,
} from './ranges.ts';
import type {
  EditorProofreadingBlockSnapshot,
  EditorProofreadingProtectedRange,
  EditorProofreadingRange,
} from './types.ts';

type ProtectedRanges = readonly EditorProofreadingProtectedRange[] | undefined;

/** One character that is worth checking. */
export const CHECKABLE_TEXT_CHARACTER_PATTERN = /[\p{L}\p{N}]/u;

/** Whether an end mark, and the quotes and brackets behind it, are followed by whitespace. */
function isEnglishBoundaryFollowedBySentenceTail(
  text: string,
  boundaryIndex: number,
  rangeEnd: number,
  protectedRanges: ProtectedRanges,
): boolean {
  for (let index = boundaryIndex + 1; index < rangeEnd; index += 1) {
    if (isInsideEditorProofreadingProtectedRange(index, protectedRanges)) return false;
    if (isWhitespaceCharacter(text[index])) return true;
    if (!isEditorProofreadingSentenceEndDecorationCharacter(text[index])) return false;
  }
  return true;
}

export function isCompletedSentenceBoundaryAt(
  text: string,
  index: number,
  rangeEnd: number,
  protectedRanges?: ProtectedRanges,
): boolean {
  if (isInsideEditorProofreadingProtectedRange(index, protectedRanges)) return false;
  if (text[index] === '\n' || isCjkSentenceEnder(text[index])) return true;
  return (
    isEditorProofreadingEnglishSentenceBoundaryAt(text, index) &&
    isEnglishBoundaryFollowedBySentenceTail(text, index, rangeEnd, protectedRanges)
  );
}

/** A completed sentence owns the quotes, brackets and whitespace behind its end mark. */
function getSentenceBoundaryEndWithTrailingWhitespace(
  text: string,
  boundaryIndex: number,
  rangeEnd: number,
  protectedRanges: ProtectedRanges,
): number {
  let end = boundaryIndex + 1;
  while (
    end < rangeEnd &&
    (isWhitespaceCharacter(text[end]) ||
      isEditorProofreadingSentenceEndDecorationCharacter(text[end])) &&
    !isInsideEditorProofreadingProtectedRange(end, protectedRanges)
  ) {
    end += 1;
  }
  return end;
}

function findLastCompletedSentenceBoundaryIndex(
  text: string,
  { start, end }: EditorProofreadingRange,
  protectedRanges: ProtectedRanges,
): number | undefined {
  for (let index = end - 1; index >= start; index -= 1) {
    if (isCompletedSentenceBoundaryAt(text, index, end, protectedRanges)) return index;
  }
  return undefined;
}

/** Returns the part of a range that consists of completed sentences. */
export function getEditorProofreadingCompletedSentenceRange(
  { text, protectedRanges }: EditorProofreadingBlockSnapshot,
  range: EditorProofreadingRange,
): EditorProofreadingRange | undefined {
  const { start, end } = normalizeEditorProofreadingRange(range, text.length);
  const boundary = findLastCompletedSentenceBoundaryIndex(text, { start, end }, protectedRanges);
  if (boundary === undefined) return undefined;
  return {
    start,
    end: getSentenceBoundaryEndWithTrailingWhitespace(text, boundary, end, protectedRanges),
  };
}

/**
 * Finds the next completed boundary, or else the end of the object that stops the scan. Boundaries in
 * protected text don't count.
 */
function findNextBoundary(
  text: string,
  { start, end }: EditorProofreadingRange,
  protectedRanges: ProtectedRanges = [],
): { boundary?: number; restart?: number } {
  const object = protectedRanges.find((range) => range.kind !== 'text' && range.end > start);
  const limit = Math.min(object?.start ?? end, end);
  for (let index = start; index < limit; index += 1) {
    if (
      isEditorProofreadingSentenceBoundaryCharacter(text[index]) &&
      isCompletedSentenceBoundaryAt(text, index, end, protectedRanges)
    ) {
      return { boundary: index };
    }
  }
  return object && object.start < end ? { restart: Math.min(object.end, end) } : {};
}

/** Text in front of an object, without a sentence end between them, belongs to no range. */
export function getEditorProofreadingCompletedSentenceRanges(
  { text, protectedRanges }: EditorProofreadingBlockSnapshot,
  range: EditorProofreadingRange,
): EditorProofreadingRange[] {
  const { start: rangeStart, end: rangeEnd } = normalizeEditorProofreadingRange(range, text.length);
  const sentences: EditorProofreadingRange[] = [];
  let start = rangeStart;
  while (start < rangeEnd) {
    const next = findNextBoundary(text, { start, end: rangeEnd }, protectedRanges);
    if (next.boundary !== undefined) {
      const end = getSentenceBoundaryEndWithTrailingWhitespace(
        text,
        next.boundary,
        rangeEnd,
        protectedRanges,
      );
      sentences.push({ start, end });
      start = end;
    } else if (next.restart !== undefined && next.restart > start) {
      start = next.restart;
    } else {
      break;
    }
  }
  return sentences;
}

/** Whether a range has a letter or digit that isn't protected. */
export function hasCheckableGrammarText(
  text: string,
  { start, end }: EditorProofreadingRange,
  protectedRanges?: ProtectedRanges,
): boolean {
  let index = start;
  while (index < end) {
    const character = String.fromCodePoint(text.codePointAt(index) ?? 0);
    if (
      CHECKABLE_TEXT_CHARACTER_PATTERN.test(character) &&
      !isInsideEditorProofreadingProtectedRange(index, protectedRanges)
    ) {
      return true;
    }
    index += character.length;
  }
  return false;
}

/** Cuts a range into its completed sentences and the unfinished rest, as far as they have text. */
export function getEditorProofreadingParagraphReviewSentenceRanges(
  snapshot: EditorProofreadingBlockSnapshot,
  range: EditorProofreadingRange,
): EditorProofreadingRange[] {
  const { text, protectedRanges } = snapshot;
  const { start, end } = normalizeEditorProofreadingRange(range, text.length);
  const sentences = getEditorProofreadingCompletedSentenceRanges(snapshot, { start, end });
  const rest = trimRange(text, { start: sentences.at(-1)?.end ?? start, end });
  return [...sentences, rest].filter((each) =>
    hasCheckableGrammarText(text, each, protectedRanges),
  );
}

/** Cuts whitespace off both ends; a blank range becomes empty. */
export function trimRange(text: string, range: EditorProofreadingRange): EditorProofreadingRange {
  let { start, end } = range;
  while (end > start && isWhitespaceCharacter(text[end - 1])) end -= 1;
  while (start < end && isWhitespaceCharacter(text[start])) start += 1;
  return { start, end };
}
