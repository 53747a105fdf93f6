import { isRealtimeCheckableBlock, SENTENCE_COMPLETED_CHECK_KIND } from './checkKinds.ts';
import { getEditorProofreadingParagraphReviewSentenceRanges } from './completedSentences.ts';
import type {
  EditorProofreadingBlockCheck,
  EditorProofreadingBlockSnapshot,
  EditorProofreadingCaretScope,
  EditorProofreadingRange,
  EditorProofreadingTrigger,
} from './types.ts';

type BlocksById = ReadonlyMap<string, EditorProofreadingBlockSnapshot>;

function isSameContent(
  a: EditorProofreadingBlockSnapshot,
  b: EditorProofreadingBlockSnapshot,
): boolean {
  return a.text === b.text && a.hash === b.hash;
}

/**
 * Whether a block is an unchanged one under a new id, whose issues have to be found again. After an
 * undo or a paste every block is checked anyway.
 */
export function shouldRebuildIdentityReplacementBlock(
  block: EditorProofreadingBlockSnapshot,
  previousBlock: EditorProofreadingBlockSnapshot | undefined,
  previousBlocks: BlocksById,
  removedBlockIds: readonly string[],
  trigger: EditorProofreadingTrigger,
): boolean {
  if (previousBlock || trigger === 'initial' || trigger === 'contentChanged') return false;
  if (!isRealtimeCheckableBlock(block)) return false;
  return removedBlockIds.some((blockId) => {
    const removed = previousBlocks.get(blockId);
    return removed && isRealtimeCheckableBlock(removed) && isSameContent(removed, block);
  });
}

/**
 * Finds the present block of a paragraph in which the caret stood. If its id is gone, the block with
 * the same content takes its place, unless there are several.
 */
export function resolveLatestParagraphBlock(
  paragraph: EditorProofreadingCaretScope | undefined,
  previousBlocks: BlocksById,
  nextBlocks: BlocksById,
  allowStableBlockHashChange: boolean,
): EditorProofreadingBlockSnapshot | undefined {
  if (!paragraph) return undefined;
  const { blockId, blockHash } = paragraph;
  const next = nextBlocks.get(blockId);
  if (
    next &&
    isRealtimeCheckableBlock(next) &&
    (allowStableBlockHashChange || next.hash === blockHash)
  ) {
    return next;
  }

  const previous = previousBlocks.get(blockId);
  if (!previous || !isRealtimeCheckableBlock(previous) || previous.hash !== blockHash) {
    return undefined;
  }
  const [replacement, ...others] = [...nextBlocks.values()].filter(
    (block) =>
      !previousBlocks.has(block.blockId) &&
      isRealtimeCheckableBlock(block) &&
      isSameContent(block, previous),
  );
  return others.length === 0 ? replacement : undefined;
}

/** Creates one check for each sentence, so that those examined before are skipped. */
export function createParagraphSentenceChecks(
  block: EditorProofreadingBlockSnapshot,
  range: EditorProofreadingRange,
): EditorProofreadingBlockCheck[] {
  if (!isRealtimeCheckableBlock(block)) return [];
  return getEditorProofreadingParagraphReviewSentenceRanges(block, range).map((sentence) => ({
    kind: SENTENCE_COMPLETED_CHECK_KIND,
    request: {
      snapshot: block,
      range: sentence,
      scope: 'sentence',
      includeTrailingSentenceFragment: true,
    },
  }));
}
