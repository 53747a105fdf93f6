import { isEditorProofreadingWordCharacter } from '../engine/characters.ts';
import { detectEditorProofreadingTextProtectedRanges } from '../engine/protectedRanges.ts';
import { isEditorProofreadingRangeProtected } from '../engine/ranges.ts';
import type { EditorProofreadingRange } from '../engine/types.ts';
import { isEnglish } from './isEnglish.ts';

export interface CapitalizationMatch extends EditorProofreadingRange {
  original: string;
  correction: string;
  /** Other languages may have a small letter there. */
  needsEnglish: boolean;
}

/** Leaves out what may be right as it is. */
export function withoutDoubtful<Match extends CapitalizationMatch>(
  matches: readonly Match[],
  text: string,
): Match[] {
  const isTextEnglish = matches.some(({ needsEnglish }) => needsEnglish) && isEnglish(text);
  return matches.filter(({ needsEnglish }) => isTextEnglish || !needsEnglish);
}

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
  /** The paragraph above ends with a comma, as after "Hallo Anna,". */
  continuesSentence?: boolean;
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
    /**
     * Returns the match of the word that ends there. If only this word shows that the text is English,
     * it also corrects what was in doubt just before it.
     */
    findMatch(matches: readonly CapitalizationMatch[], end: number) {
      const completed = matches.find((match) => match.end === end);
      if (completed) return withoutDoubtful([completed], text)[0];
      let start = end;
      while (isEditorProofreadingWordCharacter(text[start - 1])) start -= 1;
      const doubtful = matches.findLast(
        (match) =>
          match.needsEnglish && match.end < start && !/\p{P}/u.test(text.slice(match.end, end)),
      );
      const wasEnglish = () => isEnglish(text.slice(0, start) + text.slice(end));
      return doubtful && isEnglish(text) && !wasEnglish() ? doubtful : undefined;
    },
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
