const whitespace = /\s/;
const wordCharacter = /[\p{L}\p{M}\p{N}_'’]/u;
const asciiLetter = /[A-Za-z]/;
const asciiDigit = /[0-9]/;

const cjkSentenceEnders = new Set('。！？');
const englishEndMarks = new Set('.!?');
const sentenceBoundaries = new Set(['\n', ...cjkSentenceEnders, ...englishEndMarks]);

/** Characters that end a sentence when they are typed. */
export const EDITOR_PROOFREADING_SENTENCE_INPUT_BOUNDARY_CHARS: ReadonlySet<string> =
  sentenceBoundaries;

/** May stand between a word and its full stop, and between an end mark and the following space. */
export const EDITOR_PROOFREADING_SENTENCE_END_DECORATION_CHARS: ReadonlySet<string> = new Set(
  `"'”’“»›)]}」』）】》〉］｝`,
);

// Every test takes one UTF-16 code unit, or undefined outside the text.

export function isWhitespaceCharacter(character: string | undefined): boolean {
  return character !== undefined && whitespace.test(character);
}

/** Letters, digits, and what joins them within a word. */
export function isEditorProofreadingWordCharacter(character: string | undefined): boolean {
  return character !== undefined && wordCharacter.test(character);
}

export function isAsciiLetter(character: string | undefined): boolean {
  return character !== undefined && asciiLetter.test(character);
}

export function isAsciiDigit(character: string | undefined): boolean {
  return character !== undefined && asciiDigit.test(character);
}

export function isCjkSentenceEnder(character: string | undefined): boolean {
  return character !== undefined && cjkSentenceEnders.has(character);
}

export function isEnglishEndMark(character: string | undefined): boolean {
  return character !== undefined && englishEndMarks.has(character);
}

export function isEditorProofreadingSentenceBoundaryCharacter(
  character: string | undefined,
): boolean {
  return character !== undefined && sentenceBoundaries.has(character);
}

export function isEditorProofreadingSentenceEndDecorationCharacter(
  character: string | undefined,
): boolean {
  return (
    character !== undefined && EDITOR_PROOFREADING_SENTENCE_END_DECORATION_CHARS.has(character)
  );
}

/** Whether one input of the user ends a sentence. */
export function isEditorProofreadingSentenceBoundaryInputText(inputText: string): boolean {
  return [...inputText].some((each) => EDITOR_PROOFREADING_SENTENCE_INPUT_BOUNDARY_CHARS.has(each));
}

/** Whether one input of the user ends a word. */
export function isEditorProofreadingWordBoundaryInputText(inputText: string): boolean {
  return [...inputText].some((each) => !isEditorProofreadingWordCharacter(each));
}
