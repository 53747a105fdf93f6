/*
 * Finds the English pronoun "i" and its contractions in lower case and proposes the capital form.
 * The checker and the typing handler share one path: `readPronounTokensInRange` collects completed
 * tokens outside protected ranges, and `toPronounMatches` keeps those that need a capital. The
 * checker also reports the tokens that are already right, as coverage. A bare "i" is marked as
 * needing English, while a contraction such as "i'm" is clear enough by itself.
 */
import { ok } from 'corvane-err-utils';
import { isEditorProofreadingWordCharacter, isWhitespaceCharacter } from '../engine/characters.ts';
import { detectEditorProofreadingTextProtectedRanges } from '../engine/protectedRanges.ts';
import {
  isEditorProofreadingRangeProtected,
  isRangeInside,
  normalizeEditorProofreadingRange,
} from '../engine/ranges.ts';
import type {
  EditorProofreadingBlockSnapshot,
  EditorProofreadingChecker,
  EditorProofreadingProtectedRange,
  EditorProofreadingRange,
} from '../engine/types.ts';
import {
  createHandlerText,
  type EditorAutoCorrectHandler,
  withoutDoubtful,
} from './autoCorrectHandler.ts';
import { isEnglish } from './isEnglish.ts';

interface PronounToken extends EditorProofreadingRange {
  text: string;
  /** The character that completes the token. */
  completionChar: string;
  /** The token with its neighbours, which decide whether it is the pronoun. */
  dependencyRange: EditorProofreadingRange;
}

const PRONOUN_TOKEN_PATTERN = /^i(?:['’](?:m|ve|ll|d))?$/i;
/**
 * Takes in every letter and apostrophe, so that "in" is read as a whole and then fails the token
 * pattern, instead of passing as "i".
 */
const pronounTokenChar = /[\p{L}'’]/u;
const punctuation = /\p{P}/u;

function isPronounToken(text: string): boolean {
  return PRONOUN_TOKEN_PATTERN.test(text);
}

/** Whether a word is the English pronoun. A bare "i" can only be told by the text around it. */
export function isPronounInText(word: string, text: string): boolean {
  return isPronounToken(word) && (word.length > 1 || isEnglish(text));
}

/**
 * The end of the text doesn't complete a token, since the user may still be typing the word.
 */
function isPronounCoverageCompletionChar(character: string | undefined): character is string {
  return (
    character !== undefined && (isWhitespaceCharacter(character) || punctuation.test(character))
  );
}

function readPronounTokenAt(
  { text }: EditorProofreadingBlockSnapshot,
  index: number,
  protectedRanges: readonly EditorProofreadingProtectedRange[],
): PronounToken | undefined {
  // The character before must not belong to a word, which rules out the "i" in "hi".
  const isPronounStart =
    (text[index] === 'i' || text[index] === 'I') &&
    !isEditorProofreadingWordCharacter(text[index - 1]);
  if (!isPronounStart) return undefined;
  let end = index + 1;
  while (end < text.length && pronounTokenChar.test(text.charAt(end))) end += 1;
  const token = text.slice(index, end);
  const completionChar = text[end];
  if (!isPronounToken(token) || !isPronounCoverageCompletionChar(completionChar)) return undefined;
  // In "so i'm ok" the token is 3 to 6 and this range 2 to 7, with a space on each side. At the
  // start of the text there is no left neighbour, so the start stays at 0. Protection of a
  // neighbour is enough to drop the token.
  const dependencyRange = { start: Math.max(index - 1, 0), end: end + 1 };
  if (isEditorProofreadingRangeProtected(dependencyRange, protectedRanges)) return undefined;
  return { start: index, end, text: token, completionChar, dependencyRange };
}

/** A text that doesn't come from the editor brings no protected ranges. */
function getEffectiveProtectedRanges({ text, protectedRanges }: EditorProofreadingBlockSnapshot) {
  // An empty list counts as an answer and is kept; detection runs just when the list is missing.
  return protectedRanges ?? detectEditorProofreadingTextProtectedRanges(text);
}

function readPronounTokensInRange(
  snapshot: EditorProofreadingBlockSnapshot,
  range: EditorProofreadingRange,
): PronounToken[] {
  const protectedRanges = getEffectiveProtectedRanges(snapshot);
  const limits = normalizeEditorProofreadingRange(range, snapshot.text.length);
  const tokens: PronounToken[] = [];
  let index = limits.start;
  while (index < limits.end) {
    const token = readPronounTokenAt(snapshot, index, protectedRanges);
    // A token whose neighbours lie beyond the limits is left out, because its verdict would rest
    // on text outside the range. For "so i'm ok", a range that starts at 3 skips the token, and
    // one that starts at 2 finds it.
    const isInside = token && isRangeInside(token.dependencyRange, limits);
    if (isInside) tokens.push(token);
    index = isInside ? token.end : index + 1;
  }
  return tokens;
}

/** "i." and "i)" number a list, and "i" before other punctuation is often part of a formula. */
function isPronounCapitalizationMatchableToken({ text, completionChar }: PronounToken): boolean {
  // The capital form fails the first test and needs no correction. Punctuation matters for the
  // bare "i" alone, so "i'm," is still corrected.
  return text.startsWith('i') && !(text === 'i' && punctuation.test(completionChar));
}

/** A bare "i" means "in", "and" or "the" in other languages. */
const toPronounMatches = (tokens: readonly PronounToken[]) =>
  tokens
    .filter(isPronounCapitalizationMatchableToken)
    .map(({ start, end, text: original, dependencyRange }) => ({
      start,
      end,
      original,
      correction: `I${original.slice(1)}`,
      dependencyRange,
      needsEnglish: original === 'i',
    }));

export const englishPronounCapitalizationChecker: EditorProofreadingChecker = {
  id: 'englishPronounCapitalization',
  checkKinds: ['wordCompleted', 'sentenceCompleted', 'paragraphCompleted', 'fullBlock'],
  // Each token's range serves as both checked and invalidation range, so an edit to a neighbouring
  // character also concerns the verdict. `needsEnglish` is for internal use and is removed from
  // the reported matches.
  check: async ({ snapshot, range }) => {
    const tokens = readPronounTokensInRange(snapshot, range);
    return ok({
      coverage: tokens.map(({ dependencyRange }) => ({
        checkedRange: dependencyRange,
        invalidationRange: dependencyRange,
      })),
      matches: withoutDoubtful(toPronounMatches(tokens), snapshot.text).map(
        ({ needsEnglish: _, ...match }) => ({ type: 'englishPronounCapitalization', ...match }),
      ),
    });
  },
};

/** Writes "I" for a lone "i" and for its contractions, once they are completed. */
export const getEnglishPronounCapitalizationCorrection: EditorAutoCorrectHandler = (input) => {
  // A typed letter can't complete the pronoun, so most keystrokes end here before any text is put
  // together or scanned.
  if (!isPronounCoverageCompletionChar(input.inputText)) return undefined;
  const { text, wordEnd, findMatch, toCorrection } = createHandlerText(input);
  // Has no `protectedRanges`, so they are detected from the text itself.
  const snapshot = { blockId: 'auto-correct', kind: 'paragraph', text, hash: text } as const;
  const tokens = readPronounTokensInRange(snapshot, { start: 0, end: text.length });
  const match = findMatch(toPronounMatches(tokens), wordEnd);
  return match && toCorrection(match);
};
