import { detectEditorProofreadingTextProtectedRanges } from '../engine/protectedRanges.ts';
import { isEditorProofreadingRangeProtected } from '../engine/ranges.ts';
import type { EditorProofreadingRange } from '../engine/types.ts';

/** The text around what the user has just typed. */
export interface EditorAutoCorrectInput {
  /**
   * The text of the paragraph's line in front of the text node: a formatted word has a node of its
   * own, so a node's start is not a sentence's start.
   */
  textBeforeNode: string;
  /** The text of the node up to the input. */
  textBeforeInput: string;
  inputText: string;
  textAfterInput: string;
}

/** A replacement in the text of the node. */
export interface EditorAutoCorrection {
  range: EditorProofreadingRange;
  replacementText: string;
}

export type EditorAutoCorrectHandler = (
  input: EditorAutoCorrectInput,
) => EditorAutoCorrection | undefined;

/** Joins the texts for a rule that works on a whole line, and turns its match into a correction. */
export function createHandlerText(input: EditorAutoCorrectInput) {
  const { textBeforeNode, textBeforeInput, inputText, textAfterInput } = input;
  const nodeStart = textBeforeNode.length;
  const text = textBeforeNode + textBeforeInput + inputText + textAfterInput;
  return {
    text,
    /** Where the word ends that the input has completed. */
    wordEnd: nodeStart + textBeforeInput.length,
    isProtected: (range: EditorProofreadingRange) =>
      isEditorProofreadingRangeProtected(range, detectEditorProofreadingTextProtectedRanges(text)),
    /** Replaces only the first character, which keeps the undo steps of the typed text. */
    toCorrection: (
      match: EditorProofreadingRange & { correction: string },
    ): EditorAutoCorrection | undefined => {
      const start = match.start - nodeStart;
      const [replacementText = ''] = match.correction;
      return start < 0 ? undefined : { range: { start, end: start + 1 }, replacementText };
    },
  };
}
