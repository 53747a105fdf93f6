import { createBr, mutateBlock, mutateSegment } from 'roosterjs-content-model-dom';
import { isEditorProofreadingRangeProtected } from '../engine/ranges.ts';
import { diffEditorProofreadingTextRange } from '../engine/textDiff.ts';
import type { EditorProofreadingRange } from '../engine/types.ts';
import type {
  EditorProofreadingPatchSkipReason,
  EditorProofreadingTextPatch,
  EditorProofreadingTextPatchRecord,
} from '../runtime/types.ts';
import {
  collectTextSegmentRanges,
  mapCanonicalRangeToRaw,
  type TextSegmentRange,
} from './canonicalText.ts';
import { isSelectionOnly, type RoosterTextBlock } from './contentBlocks.ts';

export interface PatchPlacement {
  readonly patch: EditorProofreadingTextPatch;
  readonly targetBlock: RoosterTextBlock;
  readonly rawRange: EditorProofreadingRange;
  /** What is written at the range. */
  readonly correction: string;
}

export type PatchPlacementResult =
  | { readonly status: 'validated'; readonly placement: PatchPlacement }
  | EditorProofreadingTextPatchRecord;

/**
 * Cuts off what the correction leaves as it is. That keeps the formatting around the change, and the
 * line breaks behind a sentence, which are no text in the editor. At least one character stays, since
 * new text needs a place.
 */
function narrowPatch({ anchor, correction }: EditorProofreadingTextPatch): {
  range: EditorProofreadingRange;
  correction: string;
} {
  const { original, start } = anchor;
  const { rangeBefore, rangeAfter } = diffEditorProofreadingTextRange(original, correction);
  const isInsertion = rangeBefore.start === rangeBefore.end;
  const takesBefore =
    isInsertion && rangeBefore.start > 0 && original[rangeBefore.start - 1] !== '\n';
  const before = takesBefore ? 1 : 0;
  const after = isInsertion && !takesBefore ? 1 : 0;
  return {
    range: { start: start + rangeBefore.start - before, end: start + rangeBefore.end + after },
    correction: correction.slice(rangeAfter.start - before, rangeAfter.end + after),
  };
}

const findOverlapped = (block: RoosterTextBlock, range: EditorProofreadingRange) =>
  collectTextSegmentRanges(block.paragraph).filter(
    ({ start, end }) => start < range.end && end > range.start,
  );

export function validatePatchPlacementInRoosterSnapshot(
  textBlocks: readonly RoosterTextBlock[],
  patch: EditorProofreadingTextPatch,
): PatchPlacementResult {
  const { anchor } = patch;
  const skip = (reason: EditorProofreadingPatchSkipReason): PatchPlacementResult => ({
    patch,
    status: 'skipped',
    reason,
  });
  const targetBlock = textBlocks.find(({ blockId }) => blockId === anchor.blockId);
  // Quotes and signatures have hashes of their own, so this also keeps them as they are.
  if (targetBlock?.blockHash !== anchor.blockHash) return skip('staleBlock');
  if (isEditorProofreadingRangeProtected(anchor, targetBlock.protectedRanges)) {
    return skip('protectedRange');
  }
  if (targetBlock.text.slice(anchor.start, anchor.end) !== anchor.original) {
    return skip('originalMismatch');
  }
  const { range, correction } = narrowPatch(patch);
  const rawRange = mapCanonicalRangeToRaw(targetBlock.textMap, range.start, range.end);
  // A text with a line break in it would show none.
  if (correction.includes('\n') || findOverlapped(targetBlock, rawRange).length === 0) {
    return skip('nonTextRange');
  }
  return { status: 'validated', placement: { patch, targetBlock, rawRange, correction } };
}

/** Writes a correction, which takes the formatting of the first text that it replaces. */
export function replaceRawRange(
  { paragraph }: Pick<RoosterTextBlock, 'paragraph'>,
  affected: readonly TextSegmentRange[],
  rawRange: EditorProofreadingRange,
  correction: string,
): void {
  const target = mutateBlock(paragraph);
  let raw = 0;
  const replacedLineBreaks = target.segments.filter((segment) => {
    const start = raw;
    if (segment.segmentType === 'Text') raw += segment.text.length;
    else if (segment.segmentType !== 'SelectionMarker') raw += 1;
    return segment.segmentType === 'Br' && start >= rawRange.start && start < rawRange.end;
  });
  for (const [index, { segment, start, end }] of affected.entries()) {
    const head = segment.text.slice(0, Math.max(rawRange.start - start, 0));
    const tail = segment.text.slice(Math.min(rawRange.end, end) - start);
    mutateSegment(target, segment, (text) => {
      if (index === 0) text.text = head + correction + (affected.length === 1 ? tail : '');
      else text.text = index === affected.length - 1 ? tail : '';
    });
  }
  // The core's own clean-up would also join double spaces, which the user hasn't agreed to.
  target.segments = target.segments.filter(
    (segment) =>
      !replacedLineBreaks.includes(segment) && !(segment.segmentType === 'Text' && !segment.text),
  );
  if (isSelectionOnly(target)) target.segments.push(createBr(affected[0]?.segment.format));
}

export function writePlacement({ targetBlock, rawRange, correction }: PatchPlacement): void {
  replaceRawRange(targetBlock, findOverlapped(targetBlock, rawRange), rawRange, correction);
}
