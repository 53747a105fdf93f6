/*
 * Works out which word has to be examined again because an edit made or removed the sentence end
 * before it. The changed part of the new text is searched first, then that of the previous text,
 * and last the mark just before typed whitespace. A find in any of them leads to an offset in the
 * new text, from which the next completed word is looked up.
 */
import {
  EDITOR_PROOFREADING_SENTENCE_INPUT_BOUNDARY_CHARS,
  isCjkSentenceEnder,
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
import {
  findCompletedWordAfterBoundary,
  getEditorProofreadingWordDependencyRange,
} from './words.ts';

type ProtectedRanges = readonly EditorProofreadingProtectedRange[] | undefined;

/** Whether whitespace follows the mark at an offset, none of it protected. */
function isWhitespaceAfterEnglishSentenceBoundary(
  text: string,
  offset: number,
  protectedRanges: ProtectedRanges,
): boolean {
  let index = offset + 1;
  while (isWhitespaceCharacter(text[index])) {
    if (isInsideEditorProofreadingProtectedRange(index, protectedRanges)) return false;
    index += 1;
  }
  return index > offset + 1;
}

function getRightWordSearchStartFromSentenceBoundaryInRange(
  text: string,
  range: EditorProofreadingRange,
  protectedRanges: ProtectedRanges,
): number | undefined {
  const { start, end } = normalizeEditorProofreadingRange(range, text.length);
  for (let index = start; index < end; index += 1) {
    // Protected text ends the search, even if a sentence end follows it within the range.
    if (isInsideEditorProofreadingProtectedRange(index, protectedRanges)) return undefined;
    const character = text[index] ?? '';
    // These end a sentence by themselves. A mark from the set below also needs whitespace behind
    // it, which may lie outside the range: a dot typed into "One two" at 3 is followed by the old
    // space at 4.
    if (character === '\n' || isCjkSentenceEnder(character)) return index + 1;
    if (
      EDITOR_PROOFREADING_SENTENCE_INPUT_BOUNDARY_CHARS.has(character) &&
      isEditorProofreadingEnglishSentenceBoundaryAt(text, index) &&
      isWhitespaceAfterEnglishSentenceBoundary(text, index, protectedRanges)
    ) {
      return index + 1;
    }
  }
  return undefined;
}

/** Whether a range is whitespace right behind an end mark, which it turns into a sentence end. */
function hasMaturedEnglishSentenceBoundaryBeforeRange(
  text: string,
  range: EditorProofreadingRange,
  protectedRanges: ProtectedRanges,
): boolean {
  const { start, end } = normalizeEditorProofreadingRange(range, text.length);
  // A pure deletion leaves an empty range, so no whitespace was added that could complete a mark.
  if (start === end) return false;
  for (let index = start; index < end; index += 1) {
    if (!isWhitespaceCharacter(text[index])) return false;
    if (isInsideEditorProofreadingProtectedRange(index, protectedRanges)) return false;
  }
  // When a space is typed behind "One." the range is 4 to 5, and the mark it completes stands at
  // 3, just outside.
  return (
    !isInsideEditorProofreadingProtectedRange(start - 1, protectedRanges) &&
    isEditorProofreadingEnglishSentenceBoundaryAt(text, start - 1)
  );
}

function getRightWordSearchStartAfterBoundaryChange(
  previous: EditorProofreadingBlockSnapshot,
  next: EditorProofreadingBlockSnapshot,
  previousRange: EditorProofreadingRange,
  nextRange: EditorProofreadingRange,
): number | undefined {
  const inNext = getRightWordSearchStartFromSentenceBoundaryInRange(
    next.text,
    nextRange,
    next.protectedRanges,
  );
  if (inNext !== undefined) return inNext;

  const inPrevious = getRightWordSearchStartFromSentenceBoundaryInRange(
    previous.text,
    previousRange,
    previous.protectedRanges,
  );
  // An offset in the previous text means nothing in the next one, so only its presence counts. The
  // search then starts at the end of the new range: if "One. two" loses its dot, with the ranges 3
  // to 4 and 3 to 3, that is 3.
  const isChanged =
    inPrevious !== undefined ||
    hasMaturedEnglishSentenceBoundaryBeforeRange(next.text, nextRange, next.protectedRanges);
  return isChanged ? normalizeEditorProofreadingRange(nextRange, next.text.length).end : undefined;
}

/**
 * An edit that adds or removes a sentence end changes the verdict on the next word's first letter.
 * Returns the dependency range of that word; undefined if the edit changed no sentence end.
 */
export function getEditorProofreadingRightCompletedWordRangeAfterBoundaryChange(
  previous: EditorProofreadingBlockSnapshot,
  next: EditorProofreadingBlockSnapshot,
  previousRange: EditorProofreadingRange,
  nextRange: EditorProofreadingRange,
): EditorProofreadingRange | undefined {
  const searchStart = getRightWordSearchStartAfterBoundaryChange(
    previous,
    next,
    previousRange,
    nextRange,
  );
  if (searchStart === undefined) return undefined;
  // If no completed word follows, the result is undefined as well, although a sentence end did
  // change.
  const word = findCompletedWordAfterBoundary(next.text, searchStart, next.protectedRanges);
  return word && getEditorProofreadingWordDependencyRange(next, word);
}
