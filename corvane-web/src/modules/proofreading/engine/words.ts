import { isEditorProofreadingWordCharacter } from './characters.ts';
import {
  clampOffset,
  isInsideEditorProofreadingProtectedRange,
  normalizeEditorProofreadingRange,
} from './ranges.ts';
import type {
  EditorProofreadingBlockSnapshot,
  EditorProofreadingProtectedRange,
  EditorProofreadingRange,
} from './types.ts';

type ProtectedRanges = readonly EditorProofreadingProtectedRange[] | undefined;

/** Whether no word stands at an index: also in protected ranges and outside the text. */
export function isEditorProofreadingWordBoundaryAt(
  text: string,
  index: number,
  protectedRanges?: ProtectedRanges,
): boolean {
  return (
    !isEditorProofreadingWordCharacter(text[index]) ||
    isInsideEditorProofreadingProtectedRange(index, protectedRanges)
  );
}

export function findWordStart(
  text: string,
  offset: number,
  protectedRanges?: ProtectedRanges,
): number {
  let start = offset;
  while (!isEditorProofreadingWordBoundaryAt(text, start - 1, protectedRanges)) start -= 1;
  return start;
}

export function findWordEnd(
  text: string,
  offset: number,
  protectedRanges?: ProtectedRanges,
): number {
  let end = offset;
  while (!isEditorProofreadingWordBoundaryAt(text, end, protectedRanges)) end += 1;
  return end;
}

/**
 * Moves left over spaces and punctuation to the end of the word before them; undefined if a
 * protected range comes first.
 */
function skipBoundariesBefore(
  text: string,
  offset: number,
  protectedRanges: ProtectedRanges,
): number | undefined {
  let index = offset;
  while (index > 0 && isEditorProofreadingWordBoundaryAt(text, index - 1, protectedRanges)) {
    if (isInsideEditorProofreadingProtectedRange(index - 1, protectedRanges)) return undefined;
    index -= 1;
  }
  return index;
}

function findCompletedWordBeforeBoundary(
  text: string,
  offset: number,
  protectedRanges: ProtectedRanges,
): EditorProofreadingRange | undefined {
  const end = skipBoundariesBefore(text, clampOffset(offset, text.length), protectedRanges);
  if (end === undefined) return undefined;
  const start = findWordStart(text, end, protectedRanges);
  return start === end ? undefined : { start, end };
}

/** Returns the start of the previous word, whose change can change a verdict on this one. */
function findWordDependencyStart(
  text: string,
  wordStart: number,
  protectedRanges: ProtectedRanges,
): number {
  const previousEnd = skipBoundariesBefore(text, wordStart, protectedRanges);
  if (previousEnd === undefined || previousEnd === wordStart) return wordStart;
  return findWordStart(text, previousEnd, protectedRanges);
}

/**
 * Returns the text on which a verdict about a completed word depends: from the start of the previous
 * word to the character that completes this one. An uncompleted word has none.
 */
export function getEditorProofreadingWordDependencyRange(
  { text, protectedRanges }: EditorProofreadingBlockSnapshot,
  range: EditorProofreadingRange,
): EditorProofreadingRange | undefined {
  const { start, end } = normalizeEditorProofreadingRange(range, text.length);
  if (start === end) return undefined;
  const wordStart = findWordStart(text, start, protectedRanges);
  const wordEnd = findWordEnd(text, Math.max(end - 1, wordStart), protectedRanges);
  const isCompleted =
    wordStart !== wordEnd &&
    wordEnd < text.length &&
    !isInsideEditorProofreadingProtectedRange(wordEnd, protectedRanges);
  if (!isCompleted) return undefined;
  return {
    start: findWordDependencyStart(text, wordStart, protectedRanges),
    end: wordEnd + 1,
  };
}

/** Returns the word around an offset, or the word that ends there. */
export function getEditorProofreadingWordRangeAtInsertionOffset(
  { text, protectedRanges }: EditorProofreadingBlockSnapshot,
  offset: number,
): EditorProofreadingRange | undefined {
  const caret = clampOffset(offset, text.length);
  const start = findWordStart(text, caret, protectedRanges);
  const end = findWordEnd(text, caret, protectedRanges);
  return start === end ? undefined : { start, end };
}

/**
 * Returns the caret's word, with its dependencies if it is completed. Right behind the last word of
 * the text there is none: the user may still be typing it.
 */
export function getEditorProofreadingWordRangeAtOffset(
  snapshot: EditorProofreadingBlockSnapshot,
  offset: number,
): EditorProofreadingRange | undefined {
  if (offset >= snapshot.text.length) return undefined;
  const word = getEditorProofreadingWordRangeAtInsertionOffset(snapshot, offset);
  return word && (getEditorProofreadingWordDependencyRange(snapshot, word) ?? word);
}

/** Returns the bare word that contains an offset. */
export function getEditorProofreadingVisibleWordRangeContainingOffset(
  { text, protectedRanges }: EditorProofreadingBlockSnapshot,
  offset: number,
): EditorProofreadingRange | undefined {
  const index = clampOffset(offset, text.length);
  if (isEditorProofreadingWordBoundaryAt(text, index, protectedRanges)) return undefined;
  return {
    start: findWordStart(text, index, protectedRanges),
    end: findWordEnd(text, index, protectedRanges),
  };
}

/** An empty range counts as the position at its start. */
function isAllNonWordRange(
  text: string,
  { start, end }: EditorProofreadingRange,
  protectedRanges: ProtectedRanges,
): boolean {
  for (let index = start; index < Math.max(end, start + 1); index += 1) {
    if (!isEditorProofreadingWordBoundaryAt(text, index, protectedRanges)) return false;
  }
  return true;
}

/** Widens a range to whole words; spaces and punctuation belong to the word before them. */
export function expandToWord(
  range: EditorProofreadingRange,
  snapshot: EditorProofreadingBlockSnapshot,
): EditorProofreadingRange {
  const { text, protectedRanges } = snapshot;
  const normalized = normalizeEditorProofreadingRange(range, text.length);
  const { start, end } = normalized;
  const word = isAllNonWordRange(text, normalized, protectedRanges)
    ? findCompletedWordBeforeBoundary(text, start, protectedRanges)
    : {
        start: findWordStart(text, start, protectedRanges),
        end: findWordEnd(text, Math.max(end - 1, start), protectedRanges),
      };
  if (!word) return normalized;
  return getEditorProofreadingWordDependencyRange(snapshot, word) ?? word;
}

/** Finds the first completed word at or behind an offset. */
export function findCompletedWordAfterBoundary(
  text: string,
  offset: number,
  protectedRanges: ProtectedRanges,
): EditorProofreadingRange | undefined {
  let start = clampOffset(offset, text.length);
  while (isEditorProofreadingWordBoundaryAt(text, start, protectedRanges)) {
    if (start >= text.length) return undefined;
    if (isInsideEditorProofreadingProtectedRange(start, protectedRanges)) return undefined;
    start += 1;
  }
  const end = findWordEnd(text, start, protectedRanges);
  return end < text.length ? { start, end } : undefined;
}
