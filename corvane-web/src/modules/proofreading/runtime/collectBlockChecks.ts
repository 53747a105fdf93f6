/*
 * Turns a changed block, or a caret that has moved on, into checks: each is a kind together with
 * the snapshot, range and scope to examine. Both collectors find a raw range first and leave it to
 * `createCheck` to widen it to the scope that belongs to the kind. Ranges are offsets into the new
 * snapshot's text, so what comes from the previous text is carried over by a diff first. Nothing
 * is run or stored here.
 */
import {
  EDITOR_PROOFREADING_CHECK_KIND_SCOPE,
  FULL_BLOCK_CHECK_KIND,
  isRealtimeCheckableBlock,
  pickCheckKind,
  SENTENCE_COMPLETED_CHECK_KIND,
} from '../engine/checkKinds.ts';
import { expandEditorProofreadingRange } from '../engine/expandRange.ts';
import { shouldRebuildIdentityReplacementBlock } from '../engine/paragraphChecks.ts';
import { getEditorProofreadingRightCompletedWordRangeAfterBoundaryChange } from '../engine/sentenceStartChange.ts';
import { diffBlockSnapshots, moveRangeOverDiff } from '../engine/textDiff.ts';
import type {
  EditorProofreadingBlockCheck,
  EditorProofreadingBlockSnapshot,
  EditorProofreadingCaretScope,
  EditorProofreadingCheckKind,
  EditorProofreadingRange,
  EditorProofreadingTrigger,
} from '../engine/types.ts';
import type { BlocksById } from './caretScopes.ts';

function createCheck(
  snapshot: EditorProofreadingBlockSnapshot,
  kind: EditorProofreadingCheckKind,
  changed: EditorProofreadingRange,
): EditorProofreadingBlockCheck {
  const scope = EDITOR_PROOFREADING_CHECK_KIND_SCOPE[kind];
  const range = expandEditorProofreadingRange(changed, scope, snapshot);
  return { kind, request: { snapshot, range, scope } };
}

const wholeRange = ({ text }: EditorProofreadingBlockSnapshot) => ({ start: 0, end: text.length });

/** What has to be examined in a block that is new or has changed. */
export function collectBlockChecks(
  block: EditorProofreadingBlockSnapshot,
  previousBlocks: BlocksById,
  removedBlockIds: readonly string[],
  trigger: EditorProofreadingTrigger,
): EditorProofreadingBlockCheck[] {
  const previous = previousBlocks.get(block.blockId);
  const kind = pickCheckKind(trigger);
  if (!previous) {
    // A block without a predecessor is examined whole in either case. Only the kind differs: a
    // replacement gets the full check, whatever the trigger asked for.
    const isReplacement = shouldRebuildIdentityReplacementBlock(
      block,
      previous,
      previousBlocks,
      removedBlockIds,
      trigger,
    );
    return [createCheck(block, isReplacement ? FULL_BLOCK_CHECK_KIND : kind, wholeRange(block))];
  }
  // The engine drops a paragraph that has become a quote.
  if (!isRealtimeCheckableBlock(block)) return [createCheck(block, kind, wholeRange(block))];
  // Nothing in the block counts as checked so far, so a diff would cover too little: the unchanged
  // text needs examining as well.
  if (!isRealtimeCheckableBlock(previous)) {
    return [createCheck(block, FULL_BLOCK_CHECK_KIND, wholeRange(block))];
  }

  const { rangeBefore, rangeAfter } = diffBlockSnapshots(previous, block);
  const checks = [createCheck(block, kind, rangeAfter)];
  // This second range gets a check of its own with a fixed kind, so one edit can yield two checks
  // for the same block.
  const nextWord = getEditorProofreadingRightCompletedWordRangeAfterBoundaryChange(
    previous,
    block,
    rangeBefore,
    rangeAfter,
  );
  if (nextWord) checks.push(createCheck(block, 'wordCompleted', nextWord));
  return checks;
}

/** Examines the word or sentence that the caret has left. */
export function collectLeftScopeCheck(
  left: EditorProofreadingCaretScope | undefined,
  current: EditorProofreadingCaretScope | undefined,
  kind: typeof SENTENCE_COMPLETED_CHECK_KIND | 'wordCompleted',
  previousBlocks: BlocksById,
  nextBlocks: BlocksById,
): EditorProofreadingBlockCheck[] {
  const block = left && nextBlocks.get(left.blockId);
  const previous = left && previousBlocks.get(left.blockId);
  // `left.range` fits the previous text, so both snapshots are needed to place it in the new one.
  if (!left || !block || !previous || !isRealtimeCheckableBlock(block)) return [];
  const range =
    previous.hash === block.hash
      ? left.range
      : moveRangeOverDiff(left.range, diffBlockSnapshots(previous, block));
  // Ranges that merely touch count as still there: having left 0 to 5, a current range of 5 to 5
  // passes both comparisons, but one of 6 to 9 fails the first.
  const isStillThere =
    current?.blockId === left.blockId &&
    current.range.start <= range.end &&
    range.start <= current.range.end;
  if (isStillThere || range.start === range.end) return [];
  const check = createCheck(block, kind, range);
  // The copy keeps the widened range and adds the flag, which word checks don't carry.
  return kind === SENTENCE_COMPLETED_CHECK_KIND
    ? [{ kind, request: { ...check.request, includeTrailingSentenceFragment: true } }]
    : [check];
}
