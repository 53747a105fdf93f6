/*
 * Finds the bounds of the sentence around an offset or a range by scanning outwards for end marks.
 * One scan runs left and one runs right, and both ask the same crossing rule whether a protected
 * range ends the sentence or is stepped over. The exported functions come in pairs that differ
 * only in this rule. Whitespace behind an end mark belongs to the sentence before it.
 */
import {
  isEditorProofreadingSentenceBoundaryCharacter,
  isWhitespaceCharacter,
} from './characters.ts';
import {
  clampOffset,
  findContainingProtectedRange,
  isInsideEditorProofreadingProtectedRange,
  normalizeEditorProofreadingRange,
} from './ranges.ts';
import type {
  EditorProofreadingBlockSnapshot,
  EditorProofreadingProtectedRange,
  EditorProofreadingRange,
} from './types.ts';

// These scans split at every end mark, whatever surrounds it. `completedSentences.ts` applies the
// rules for abbreviations, numbers and the whitespace behind a sentence.

type ProtectedRanges = readonly EditorProofreadingProtectedRange[] | undefined;

/** Whether a scan may step over a protected range. */
type CrossingRule = (range: EditorProofreadingProtectedRange) => boolean;

const crossNothing: CrossingRule = () => false;
/**
 * Any kind but 'text' still ends the sentence, also for the functions that cross protected holes.
 */
const canCrossTextProtectedRange: CrossingRule = ({ kind }) => kind === 'text';

/**
 * Looks at the character before the current position. For "One. Two" and offset 6 it walks left to
 * 4, finds the mark at 3 and skips the space, which gives 5.
 */
function findSentenceStartWithProtectedStrategy(
  text: string,
  offset: number,
  protectedRanges: ProtectedRanges,
  canCross: CrossingRule,
): number {
  const from = clampOffset(offset, text.length);
  let start = from;
  while (start > 0) {
    const protectedRange = findContainingProtectedRange(start - 1, protectedRanges);
    if (protectedRange && canCross(protectedRange)) {
      // The jump leaves end marks inside the protected text unseen, so a dot in a link doesn't
      // split the sentence.
      start = protectedRange.start;
    } else if (protectedRange || isEditorProofreadingSentenceBoundaryCharacter(text[start - 1])) {
      // Stopping at the given offset matters when that offset lies in the whitespace itself: the
      // start must not end up behind it.
      while (start < from && isWhitespaceCharacter(text[start])) start += 1;
      return start;
    } else {
      start -= 1;
    }
  }
  return 0;
}

function findSentenceEndWithProtectedStrategy(
  text: string,
  offset: number,
  protectedRanges: ProtectedRanges,
  canCross: CrossingRule,
): number {
  let end = clampOffset(offset, text.length);
  while (end < text.length) {
    const protectedRange = findContainingProtectedRange(end, protectedRanges);
    if (protectedRange) {
      // An offset at the start of such a range or inside it comes back unchanged, so a caller that
      // scans on has to expect no progress.
      if (!canCross(protectedRange)) return end;
      end = protectedRange.end;
      continue;
    }
    end += 1;
    if (isEditorProofreadingSentenceBoundaryCharacter(text[end - 1])) {
      while (end < text.length && isWhitespaceCharacter(text[end])) end += 1;
      return end;
    }
  }
  return text.length;
}

/** Whether only whitespace stands between the last sentence's end mark, the caret and the end. */
function isCaretAfterTailSentenceBoundary(
  text: string,
  offset: number,
  protectedRanges: ProtectedRanges,
): boolean {
  const isProtected = (index: number) =>
    isInsideEditorProofreadingProtectedRange(index, protectedRanges);
  // With the caret at the end of the text this loop has nothing to look at, and the characters
  // before the caret decide.
  for (let index = offset; index < text.length; index += 1) {
    if (!isWhitespaceCharacter(text[index]) || isProtected(index)) return false;
  }
  for (let index = offset - 1; index >= 0; index -= 1) {
    if (isProtected(index)) return false;
    if (isEditorProofreadingSentenceBoundaryCharacter(text[index])) return true;
    if (!isWhitespaceCharacter(text[index])) return false;
  }
  // Empty text and plain whitespace get here, as they have no end mark to stand behind.
  return false;
}

function isOffsetUsableForSentenceRange(
  offset: number,
  protectedRanges: ProtectedRanges,
  canCross: CrossingRule,
): boolean {
  const protectedRange = findContainingProtectedRange(offset, protectedRanges);
  return !protectedRange || canCross(protectedRange);
}

function getEditorProofreadingSentenceRangeAtOffsetWithProtectedStrategy(
  { text, protectedRanges }: EditorProofreadingBlockSnapshot,
  offset: number,
  canCross: CrossingRule,
): EditorProofreadingRange | undefined {
  const caret = clampOffset(offset, text.length);
  if (isCaretAfterTailSentenceBoundary(text, caret, protectedRanges)) return undefined;
  // The character behind the caret comes first. At the end of the text, or in front of a range
  // that can't be crossed, the one before the caret is tried: for "One" with the caret at 3 that
  // is 2. Empty text offers neither.
  const inside = [caret, caret - 1].find(
    (index) =>
      index >= 0 &&
      index < text.length &&
      isOffsetUsableForSentenceRange(index, protectedRanges, canCross),
  );
  if (inside === undefined) return undefined;
  return {
    start: findSentenceStartWithProtectedStrategy(text, inside, protectedRanges, canCross),
    end: findSentenceEndWithProtectedStrategy(text, inside, protectedRanges, canCross),
  };
}

/** Returns the sentence at an offset, as far as the next protected range. */
export function getEditorProofreadingSentenceRangeAtOffset(
  snapshot: EditorProofreadingBlockSnapshot,
  offset: number,
): EditorProofreadingRange | undefined {
  return getEditorProofreadingSentenceRangeAtOffsetWithProtectedStrategy(
    snapshot,
    offset,
    crossNothing,
  );
}

/** Returns the sentence at an offset, with the links and other protected text in it. */
export function getEditorProofreadingSentenceRangeAtOffsetAcrossProtectedHoles(
  snapshot: EditorProofreadingBlockSnapshot,
  offset: number,
): EditorProofreadingRange | undefined {
  // In "See {a} now", with {a} protected as text, offset 1 gives 0 to 11 here, but 0 to 4 where
  // nothing is crossed.
  return getEditorProofreadingSentenceRangeAtOffsetWithProtectedStrategy(
    snapshot,
    offset,
    canCrossTextProtectedRange,
  );
}

function expandToSentenceWithProtectedStrategy(
  range: EditorProofreadingRange,
  { text, protectedRanges }: EditorProofreadingBlockSnapshot,
  canCross: CrossingRule,
): EditorProofreadingRange {
  const normalized = normalizeEditorProofreadingRange(range, text.length);
  const last = Math.max(normalized.end - 1, normalized.start);
  const start = findSentenceStartWithProtectedStrategy(
    text,
    normalized.start,
    protectedRanges,
    canCross,
  );
  // The end is sought from the sentence start and moves on sentence by sentence: for "One. Two.
  // Three" and the range 1 to 7 it goes from 5 to 10.
  let end = findSentenceEndWithProtectedStrategy(text, start, protectedRanges, canCross);
  while (end < last) {
    const next = findSentenceEndWithProtectedStrategy(text, end, protectedRanges, canCross);
    // In front of a range that can't be crossed the scan returns where it started; without this
    // break the loop would never end.
    if (next <= end) break;
    end = next;
  }
  return { start, end };
}

/** Widens a range to whole sentences, as far as the next protected range. */
export function expandToSentence(
  range: EditorProofreadingRange,
  snapshot: EditorProofreadingBlockSnapshot,
): EditorProofreadingRange {
  return expandToSentenceWithProtectedStrategy(range, snapshot, crossNothing);
}

/** Widens a range to whole sentences, with the links and other protected text in them. */
export function expandToSentenceAcrossProtectedHoles(
  range: EditorProofreadingRange,
  snapshot: EditorProofreadingBlockSnapshot,
): EditorProofreadingRange {
  return expandToSentenceWithProtectedStrategy(range, snapshot, canCrossTextProtectedRange);
}
