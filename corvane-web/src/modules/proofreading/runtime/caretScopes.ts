/*
 * Finds the word, sentence or paragraph around the caret, as a range with the id and hash of its
 * block. The three lookups share one function and differ only in how they get the range. Without a
 * caret, or in a block that is unknown or not checked in real time, they give `undefined`.
 */
import { isRealtimeCheckableBlock } from '../engine/checkKinds.ts';
import { getEditorProofreadingSentenceRangeAtOffsetAcrossProtectedHoles } from '../engine/sentenceScanning.ts';
import type {
  EditorProofreadingBlockSnapshot,
  EditorProofreadingCaretScope,
  EditorProofreadingRange,
} from '../engine/types.ts';
import { getEditorProofreadingWordRangeAtOffset } from '../engine/words.ts';
import type { EditorProofreadingTextPosition } from './types.ts';

export type BlocksById = ReadonlyMap<string, EditorProofreadingBlockSnapshot>;

function getCaretScope(
  selection: EditorProofreadingTextPosition | undefined,
  blocks: BlocksById,
  getRange: (
    block: EditorProofreadingBlockSnapshot,
    offset: number,
  ) => EditorProofreadingRange | undefined,
): EditorProofreadingCaretScope | undefined {
  const block = selection && blocks.get(selection.blockId);
  if (!block || !isRealtimeCheckableBlock(block)) return undefined;
  const range = getRange(block, selection.offset);
  // The hash tells which state of the text the offsets were taken from.
  return range && { blockId: block.blockId, blockHash: block.hash, range };
}

export const getCaretWord = (
  selection: EditorProofreadingTextPosition | undefined,
  blocks: BlocksById,
) => getCaretScope(selection, blocks, getEditorProofreadingWordRangeAtOffset);

export const getCaretSentence = (
  selection: EditorProofreadingTextPosition | undefined,
  blocks: BlocksById,
) =>
  getCaretScope(selection, blocks, getEditorProofreadingSentenceRangeAtOffsetAcrossProtectedHoles);

/**
 * The offset plays no part: anywhere in a text of 12 characters the range is 0 to 12.
 */
export const getCaretParagraph = (
  selection: EditorProofreadingTextPosition | undefined,
  blocks: BlocksById,
) => getCaretScope(selection, blocks, ({ text }) => ({ start: 0, end: text.length }));
