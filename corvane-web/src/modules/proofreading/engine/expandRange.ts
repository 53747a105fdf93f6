import { normalizeEditorProofreadingRange } from './ranges.ts';
import { expandToSentence } from './sentenceScanning.ts';
import type {
  EditorProofreadingBlockSnapshot,
  EditorProofreadingCheckScope,
  EditorProofreadingRange,
} from './types.ts';
import { expandToWord } from './words.ts';

/** Widens a range to what a check of a scope examines. */
export function expandEditorProofreadingRange(
  range: EditorProofreadingRange,
  scope: EditorProofreadingCheckScope,
  snapshot: EditorProofreadingBlockSnapshot,
): EditorProofreadingRange {
  switch (scope) {
    case 'block':
      return { start: 0, end: snapshot.text.length };
    case 'word':
      return expandToWord(range, snapshot);
    case 'sentence':
      return expandToSentence(range, snapshot);
    case 'changedRange':
      return normalizeEditorProofreadingRange(range, snapshot.text.length);
  }
}
