import type { ProofreadingBlock, ProofreadingProtectedRange } from 'corvane-request-routes';
import {
  isCjkSentenceEnder,
  isEditorProofreadingSentenceEndDecorationCharacter,
  isWhitespaceCharacter,
} from '../characters.ts';
import {
  getEditorProofreadingCompletedSentenceRanges,
  getEditorProofreadingParagraphReviewSentenceRanges,
  hasCheckableGrammarText,
  trimRange,
} from '../completedSentences.ts';
import { getEditorProofreadingEnglishSentenceBoundaryDependencyStart } from '../englishSentenceBoundary.ts';
import {
  findContainingProtectedRange,
  isEditorProofreadingRangeProtected,
  normalizeEditorProofreadingRange,
} from '../ranges.ts';
import type {
  EditorProofreadingCheckRequest,
  EditorProofreadingProtectedRange,
  EditorProofreadingRange,
} from '../types.ts';

/** Whether a request is sent line by line or sentence by sentence. */
export type EditorProofreadingSliceMode = 'paragraph' | 'sentence';

export interface EditorProofreadingResolvedSliceRange {
  /** The text that is sent. */
  readonly editorTextRange: EditorProofreadingRange;
  /** The same with the separators behind it, which no slice sends. */
  readonly coverageRange: EditorProofreadingRange;
}

/** A part of a block that the service examines on its own. */
export interface EditorProofreadingServerSlice extends EditorProofreadingResolvedSliceRange {
  readonly block: ProofreadingBlock;
  /** An edit that touches this range voids the slice's results. */
  readonly invalidationRange: EditorProofreadingRange;
}

/** Cuts a request into its lines, without blank ones. */
export function getEditorProofreadingParagraphRanges(
  request: EditorProofreadingCheckRequest,
): EditorProofreadingResolvedSliceRange[] {
  const { text } = request.snapshot;
  const { start, end } = normalizeEditorProofreadingRange(request.range, text.length);
  const lines: EditorProofreadingRange[] = [];
  let lineStart = start;
  for (const line of text.slice(start, end).split('\n')) {
    lines.push({ start: lineStart, end: lineStart + line.length });
    lineStart += line.length + 1;
  }
  return lines
    .filter((line) => !isBlankTextRange(text, line))
    .map((line) => createParagraphResolvedRange(request, line));
}

function isBlankTextRange(text: string, range: EditorProofreadingRange): boolean {
  return text.slice(range.start, range.end).trim() === '';
}

/** A line answers for the line break and the blank lines behind it. */
function createParagraphResolvedRange(
  { snapshot: { text }, range }: EditorProofreadingCheckRequest,
  line: EditorProofreadingRange,
): EditorProofreadingResolvedSliceRange {
  const limit = Math.min(range.end, text.length);
  let end = line.end;
  for (let index = end; index < limit && isWhitespaceCharacter(text[index]); index += 1) {
    if (text[index] === '\n' || index === limit - 1) end = index + 1;
  }
  return { editorTextRange: line, coverageRange: { start: line.start, end } };
}

/**
 * Cuts a request into sentences. An unfinished last one is left out while the user may be typing it.
 * Each answers for the text up to the next one, as far as there is nothing to check in it.
 */
export function getSentenceSliceRanges(
  request: EditorProofreadingCheckRequest,
): EditorProofreadingResolvedSliceRange[] {
  const { snapshot, includeTrailingSentenceFragment, scope } = request;
  const { text, protectedRanges } = snapshot;
  const range = normalizeEditorProofreadingRange(request.range, text.length);
  const sentences =
    includeTrailingSentenceFragment || scope === 'block'
      ? getEditorProofreadingParagraphReviewSentenceRanges(snapshot, range)
      : getEditorProofreadingCompletedSentenceRanges(snapshot, range).filter((sentence) =>
          hasCheckableGrammarText(text, sentence, protectedRanges),
        );

  return sentences.map(({ start, end }, index) => {
    const gap = { start: end, end: sentences[index + 1]?.start ?? range.end };
    const isNothingLeftOut =
      !hasCheckableGrammarText(text, gap) &&
      !isEditorProofreadingRangeProtected(gap, protectedRanges);
    return {
      editorTextRange: { start, end: trimRange(text, { start, end }).end },
      coverageRange: { start, end: isNothingLeftOut ? gap.end : end },
    };
  });
}

/**
 * Cuts text without a sentence end, such as a long list, behind a comma or at least between words.
 * Characters without any space, such as encoded data, are no prose and left out.
 */
export function splitLongSliceRange(
  { snapshot: { text } }: EditorProofreadingCheckRequest,
  { editorTextRange, coverageRange }: EditorProofreadingResolvedSliceRange,
  maxCharacters: number,
): EditorProofreadingResolvedSliceRange[] {
  const { end } = editorTextRange;
  const parts: EditorProofreadingResolvedSliceRange[] = [];
  let { start } = editorTextRange;
  while (end - start > maxCharacters) {
    const longest = text.slice(start, start + maxCharacters);
    const clauses = /^.*[,;:]\s/s.exec(longest)?.[0] ?? '';
    const part = clauses.length > maxCharacters / 2 ? clauses : /^.*\s/s.exec(longest)?.[0];
    if (part) {
      const partRange = { start, end: start + part.length };
      parts.push({ editorTextRange: trimRange(text, partRange), coverageRange: partRange });
      start = partRange.end;
    } else {
      const space = text.slice(start, end).search(/\s/);
      if (space < 0) return parts;
      start += space + 1;
    }
  }
  parts.push({
    editorTextRange: { start, end },
    coverageRange: { start, end: coverageRange.end },
  });
  return parts.filter((part) => !isBlankTextRange(text, part.editorTextRange));
}

/** Finds where the previous sentence's end depends on its text; the slice's own start if nowhere. */
export function getSentenceInvalidationStart(
  { snapshot: { text, protectedRanges = [] } }: EditorProofreadingCheckRequest,
  editorTextRange: EditorProofreadingRange,
): number {
  const { start } = editorTextRange;
  let index = start - 1;
  while (index >= 0) {
    const protectedRange = findContainingProtectedRange(index, protectedRanges);
    const character = text[index];
    if (protectedRange) {
      if (protectedRange.kind !== 'text') return start;
      index = protectedRange.start - 1;
    } else if (character === '\n' || isCjkSentenceEnder(character)) {
      return index;
    } else if (
      isWhitespaceCharacter(character) ||
      isEditorProofreadingSentenceEndDecorationCharacter(character)
    ) {
      index -= 1;
    } else {
      const boundary = index;
      const dependencyStart = getEditorProofreadingEnglishSentenceBoundaryDependencyStart(
        text,
        boundary,
      );
      const isBehindObject = protectedRanges.some(
        (range) =>
          range.kind !== 'text' &&
          range.start <= boundary &&
          range.end > (dependencyStart ?? boundary),
      );
      return isBehindObject ? start : (dependencyStart ?? start);
    }
  }
  return start;
}

export function getSliceInvalidationRange(
  request: EditorProofreadingCheckRequest,
  editorTextRange: EditorProofreadingRange,
  coverageRange: EditorProofreadingRange,
  mode: EditorProofreadingSliceMode,
): EditorProofreadingRange {
  const { start } = editorTextRange;
  const { end } = coverageRange;
  if (mode === 'sentence')
    return { start: getSentenceInvalidationStart(request, editorTextRange), end };
  // Without the line break before it, the line would be another one.
  return { start: request.snapshot.text[start - 1] === '\n' ? start - 1 : start, end };
}

function createScopedServerBlockId(
  blockId: string,
  mode: EditorProofreadingSliceMode,
  { start, end }: EditorProofreadingRange,
): string {
  return `${blockId}:${mode}:${start}-${end}`;
}

function toServerProtectedRange({
  start,
  end,
  kind,
}: EditorProofreadingProtectedRange): ProofreadingProtectedRange {
  return { start, end, kind: kind === 'text' ? 'TEXT' : 'OBJECT' };
}

function clipProtectedRanges(
  protectedRanges: readonly EditorProofreadingProtectedRange[],
  { start, end }: EditorProofreadingRange,
): ProofreadingProtectedRange[] {
  return protectedRanges
    .map((range) => ({
      start: Math.max(range.start, start) - start,
      end: Math.min(range.end, end) - start,
      kind: range.kind,
    }))
    .filter((range) => range.end > range.start)
    .map(toServerProtectedRange);
}

/** Creates what the service receives for each range, with offsets that count from its start. */
export function createServerSlices({
  request,
  ranges,
  mode,
}: {
  request: EditorProofreadingCheckRequest;
  ranges: readonly EditorProofreadingResolvedSliceRange[];
  mode: EditorProofreadingSliceMode;
}): EditorProofreadingServerSlice[] {
  const { blockId, hash, text, protectedRanges } = request.snapshot;
  return ranges.map(({ editorTextRange, coverageRange }) => {
    const sliceText = text.slice(editorTextRange.start, editorTextRange.end);
    return {
      block: {
        blockId:
          ranges.length > 1 ? createScopedServerBlockId(blockId, mode, editorTextRange) : blockId,
        blockHash: hash,
        text: sliceText,
        range: { start: 0, end: sliceText.length },
        ...(protectedRanges && {
          protectedRanges: clipProtectedRanges(protectedRanges, editorTextRange),
        }),
      },
      editorTextRange,
      coverageRange,
      invalidationRange: getSliceInvalidationRange(request, editorTextRange, coverageRange, mode),
    };
  });
}
