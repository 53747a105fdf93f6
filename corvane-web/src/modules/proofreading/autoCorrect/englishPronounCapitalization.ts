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
import { createHandlerText, type EditorAutoCorrectHandler } from './autoCorrectHandler.ts';

interface PronounToken extends EditorProofreadingRange {
  text: string;
  /** The character that completes the token. */
  completionChar: string;
  /** The token with its neighbours, which decide whether it is the pronoun. */
  dependencyRange: EditorProofreadingRange;
}

const PRONOUN_TOKEN_PATTERN = /^i(?:['’](?:m|ve|ll|d))?$/i;
const pronounTokenChar = /[\p{L}'’]/u;
const punctuation = /\p{P}/u;
const toWordPattern = (words: readonly string[]) =>
  new RegExp(`(?<![\\p{L}.@/])(?:${words.join('|')})(?![\\p{L}@/]|\\.\\p{L})`, 'iu');

/** Frequent English words that other languages don't have. */
const englishWords = [
  'the|this|that|these|those|there|than|and|because|while|where|which|who|whether|why|how|from',
  'with|about|after|before|until|since|into|you|your|our|they|their|them|she|its|been|being|would',
  'could|should|might|have|does|did|get|think|thought|know|knew|need|saw|said|told|asked|write',
  'wrote|called|guess|believe|agree|understand|thank|please|yesterday|today|tomorrow|tonight',
  'maybe|perhaps|again|always|never|already|much|many|every|another|next|month|year|otherwise',
  'monday|tuesday|wednesday|thursday|friday|saturday|sunday',
];
/** These are also words of German, Dutch, French or Spanish, or in use there. */
const sharedWords = [
  'here|then|but|so|if|when|what|of|his|was|were|will|can|may|done|got|want|see|call|hope|hello',
  'dear|thanks|sorry|yes|also|only|now|very|other|week',
];
const englishWord = toWordPattern(englishWords);
/**
 * None of these is a word of the languages in which "i" means "in", "and" or "the": Danish, Norwegian,
 * Swedish, Italian, Polish, Croatian and Catalan.
 */
const wordBesidePronoun = toWordPattern([...englishWords, ...sharedWords]);

export const isClearlyEnglish = (text: string) => englishWord.test(text);

function isPronounToken(text: string): boolean {
  return PRONOUN_TOKEN_PATTERN.test(text);
}

/** Whether a word is the English pronoun. A bare "i" can only be told by the text around it. */
export function isPronounInText(word: string, text: string): boolean {
  return isPronounToken(word) && (word.length > 1 || wordBesidePronoun.test(text));
}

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
  const isPronounStart =
    (text[index] === 'i' || text[index] === 'I') &&
    !isEditorProofreadingWordCharacter(text[index - 1]);
  if (!isPronounStart) return undefined;
  let end = index + 1;
  while (end < text.length && pronounTokenChar.test(text.charAt(end))) end += 1;
  const token = text.slice(index, end);
  const completionChar = text[end];
  if (!isPronounToken(token) || !isPronounCoverageCompletionChar(completionChar)) return undefined;
  const dependencyRange = { start: Math.max(index - 1, 0), end: end + 1 };
  if (isEditorProofreadingRangeProtected(dependencyRange, protectedRanges)) return undefined;
  return { start: index, end, text: token, completionChar, dependencyRange };
}

/** A text that doesn't come from the editor brings no protected ranges. */
function getEffectiveProtectedRanges({ text, protectedRanges }: EditorProofreadingBlockSnapshot) {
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
    const isInside = token && isRangeInside(token.dependencyRange, limits);
    if (isInside) tokens.push(token);
    index = isInside ? token.end : index + 1;
  }
  return tokens;
}

/** "i." and "i)" number a list, and "i" before other punctuation is often part of a formula. */
function isPronounCapitalizationMatchableToken({ text, completionChar }: PronounToken): boolean {
  return text.startsWith('i') && !(text === 'i' && punctuation.test(completionChar));
}

function toPronounMatches(text: string, tokens: readonly PronounToken[]) {
  return tokens
    .filter(isPronounCapitalizationMatchableToken)
    .filter((token) => isPronounInText(token.text, text))
    .map(({ start, end, text: original, dependencyRange }) => ({
      start,
      end,
      original,
      correction: `I${original.slice(1)}`,
      dependencyRange,
    }));
}

export function findEnglishPronounCapitalizationMatches(
  snapshot: EditorProofreadingBlockSnapshot,
  range: EditorProofreadingRange = { start: 0, end: snapshot.text.length },
) {
  return toPronounMatches(snapshot.text, readPronounTokensInRange(snapshot, range));
}

export const englishPronounCapitalizationChecker: EditorProofreadingChecker = {
  id: 'englishPronounCapitalization',
  checkKinds: ['wordCompleted', 'sentenceCompleted', 'paragraphCompleted', 'fullBlock'],
  check: async ({ snapshot, range }) => {
    const tokens = readPronounTokensInRange(snapshot, range);
    return ok({
      coverage: tokens.map(({ dependencyRange }) => ({
        checkedRange: dependencyRange,
        invalidationRange: dependencyRange,
      })),
      matches: toPronounMatches(snapshot.text, tokens).map((match) => ({
        type: 'englishPronounCapitalization' as const,
        ...match,
      })),
    });
  },
};

/** What follows the pronoun, and is no word of the languages in which "i" is another one. */
const verbs = new Set(
  'think thought know knew need want see saw said told asked write wrote call called hope guess believe agree understand have will would can could should may might was got get did'.split(
    ' ',
  ),
);

/**
 * Writes "I" for a lone "i" and for its contractions, once they are completed. If the verb behind it
 * is the first word that shows the language, the "i" is corrected with that.
 */
export const getEnglishPronounCapitalizationCorrection: EditorAutoCorrectHandler = (input) => {
  if (!isPronounCoverageCompletionChar(input.inputText)) return undefined;
  const { text, wordEnd, toCorrection } = createHandlerText(input);
  const snapshot = { blockId: 'auto-correct', kind: 'paragraph', text, hash: text } as const;
  const matches = findEnglishPronounCapitalizationMatches(snapshot);
  let wordStart = wordEnd;
  while (isEditorProofreadingWordCharacter(text[wordStart - 1])) wordStart -= 1;
  const rest = `${text.slice(0, wordStart)} ${text.slice(wordEnd)}`;
  const isFirstEnglishVerb =
    verbs.has(text.slice(wordStart, wordEnd)) && !wordBesidePronoun.test(rest);
  const match =
    matches.find(({ end }) => end === wordEnd) ??
    (isFirstEnglishVerb ? matches.find(({ end }) => end === wordStart - 1) : undefined);
  return match && toCorrection(match);
};
