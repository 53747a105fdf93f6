/*
 * Finds lower-case words that open a sentence and proposes a capital for them.
 * `findSentenceStarts` yields possible starts, and `findCandidates` skips quotes, brackets and
 * emoji there, reads the word and drops links, file names, list markers and the pronoun. The
 * checker searches the whole text and then keeps what lies in its range, while the typing handler
 * looks for the word that the input has just completed. Starts that are sure only in English carry
 * `needsEnglish` through to the match.
 */
import { ok } from 'corvane-err-utils';
import {
  isCjkSentenceEnder,
  isEditorProofreadingSentenceBoundaryInputText,
  isEditorProofreadingWordBoundaryInputText,
  isEditorProofreadingWordCharacter,
  isWhitespaceCharacter,
} from '../engine/characters.ts';
import { isEditorProofreadingEnglishSentenceBoundaryAt } from '../engine/englishSentenceBoundary.ts';
import { isRangeInside, normalizeEditorProofreadingRange } from '../engine/ranges.ts';
import type {
  EditorProofreadingBlockSnapshot,
  EditorProofreadingChecker,
  EditorProofreadingRange,
} from '../engine/types.ts';
import { getEditorProofreadingWordDependencyRange } from '../engine/words.ts';
import {
  type CapitalizationMatch,
  createHandlerText,
  type EditorAutoCorrectHandler,
  withoutDoubtful,
} from './autoCorrectHandler.ts';
import { isPronounInText } from './englishPronounCapitalization.ts';

/** May stand between the end of a sentence and the first word of the next. */
const SENTENCE_START_DECORATION_CHARS: ReadonlySet<string> = new Set(`"'“‘«‹([（【「『《〈¿¡`);
/**
 * Sticky, so it matches exactly at `lastIndex` and doesn't search ahead; the `v` flag is what
 * allows `RGI_Emoji`.
 */
const EMOJI_CLUSTER_PATTERN = /\p{RGI_Emoji}|\p{Extended_Pictographic}\uFE0F?/vy;
/**
 * Requires lower case throughout, so a word with a capital or digit inside, such as "iPhone", is
 * no candidate. "don't" is one.
 */
const SENTENCE_INITIAL_CANDIDATE_WORD_PATTERN = /^\p{Ll}+(?:['’]\p{Ll}+)*['’]?$/u;
/**
 * Finds possible ends only; `findSentenceStarts` decides which of them count.
 */
const SENTENCE_BOUNDARY_PATTERN = /[\n。！？.!?]/g;

/** What may follow a word of prose up to the next space: a file name or address continues otherwise. */
const PROSE_AFTER_WORD_PATTERN = /^(?:[-‐–—/]\p{L}+)*[\p{Pe}\p{Pf}"'’,;:.!?…—–]*$/u;
const LINK_START_PATTERN = /^(?:www|https?|ftp|mailto)$/;

function readCompletedWordTokenAt(
  text: string,
  index: number,
): (EditorProofreadingRange & { text: string }) | undefined {
  let end = index;
  while (isEditorProofreadingWordCharacter(text[end])) end += 1;
  return end === index ? undefined : { start: index, end, text: text.slice(index, end) };
}

/** Returns the completed words in a range, each with the text on which a verdict on it depends. */
function collectCompletedWordRangesInRange(
  snapshot: EditorProofreadingBlockSnapshot,
  range: EditorProofreadingRange,
): EditorProofreadingRange[] {
  const { text } = snapshot;
  const limits = normalizeEditorProofreadingRange(range, text.length);
  const ranges: EditorProofreadingRange[] = [];
  let index = limits.start;
  while (index < limits.end) {
    const word = readCompletedWordTokenAt(text, index);
    if (!word) {
      index += 1;
      continue;
    }
    // A range can begin or end in the middle of a word. A word character before the start, or an
    // end beyond the limit, shows that just a part of the word was covered.
    const isWholeWord =
      word.end <= limits.end && !isEditorProofreadingWordCharacter(text[word.start - 1]);
    const dependencyRange = isWholeWord && getEditorProofreadingWordDependencyRange(snapshot, word);
    if (dependencyRange && isRangeInside(dependencyRange, limits)) ranges.push(dependencyRange);
    // Jumps behind the word even if it was rejected, so that its remainder isn't read as a word of
    // its own.
    index = word.end;
  }
  return ranges;
}

function skipWhitespaces(text: string, index: number): number {
  let end = index;
  while (isWhitespaceCharacter(text[end])) end += 1;
  return end;
}

function readEmojiClusterLength(text: string, index: number): number {
  // Most characters are letters, for which the pattern is slow.
  if (text.charCodeAt(index) < 0x80 || Number.isNaN(text.charCodeAt(index))) return 0;
  // The pattern object is shared and `exec` moves its `lastIndex`, so the position has to be set
  // before each use.
  EMOJI_CLUSTER_PATTERN.lastIndex = index;
  return EMOJI_CLUSTER_PATTERN.exec(text)?.[0].length ?? 0;
}

/**
 * Each pass skips one run of spaces, one opening mark or one emoji, and the loop ends when nothing
 * advances. For two spaces followed by `"(hello` it goes from 0 to 2, 3 and 4, and returns 4, the
 * index of "h".
 */
function skipSentenceStartDecorations(text: string, index: number): number {
  let current = index;
  for (;;) {
    let next = skipWhitespaces(text, current);
    if (next === current && SENTENCE_START_DECORATION_CHARS.has(text[current] ?? '')) next += 1;
    if (next === current) next += readEmojiClusterLength(text, current);
    if (next === current) return current;
    current = next;
  }
}

function readSentenceInitialCandidateWord(text: string, index: number): string | undefined {
  const word = readCompletedWordTokenAt(text, index)?.text;
  return word && SENTENCE_INITIAL_CANDIDATE_WORD_PATTERN.test(word) ? word : undefined;
}

/** Spares the pronoun, which has a rule of its own, addresses, file names, and markers such as "a)". */
function shouldSkipSentenceInitialWord(text: string, word: string, end: number): boolean {
  if (isPronounInText(word, text) || LINK_START_PATTERN.test(word)) return true;
  let tokenEnd = end;
  while (tokenEnd < text.length && !isWhitespaceCharacter(text[tokenEnd])) tokenEnd += 1;
  const rest = text.slice(end, tokenEnd);
  // Chinese puts no space between words and sentences, so what follows directly is prose and not
  // the rest of a file name or address.
  if (isCjkSentenceEnder(rest[0]) || /^\p{Script=Han}/u.test(rest)) return false;
  // Behind the word, a rest of ".com" doesn't fit the prose pattern and the word is skipped, while
  // "-known," fits and the word is kept. A single letter followed by ")", "." or ":" is taken for
  // a marker.
  return !PROSE_AFTER_WORD_PATTERN.test(rest) || (word.length === 1 && /^[).:]/.test(rest));
}

const endsWithComma = (text: string) => text.trimEnd().endsWith(',');

interface SentenceStart {
  index: number;
  needsEnglish: boolean;
}

/**
 * Returns where sentences can begin: at the start, on each line, and behind each sentence. A full stop
 * counts only in English, whose abbreviations are known. Only English is sure to go on with a capital
 * on the line after "Dear Anna,".
 */
function* findSentenceStarts(text: string, continuesSentence: boolean): Generator<SentenceStart> {
  // The start of a block that carries on a sentence is doubtful, so it counts only in English.
  yield { index: 0, needsEnglish: continuesSentence };
  for (const { 0: mark, index } of text.matchAll(SENTENCE_BOUNDARY_PATTERN)) {
    // These marks start a sentence without a space behind them; the Latin ones below need
    // whitespace and the check for abbreviations.
    if (mark === '\n' || isCjkSentenceEnder(mark)) {
      const needsEnglish = mark === '\n' && endsWithComma(text.slice(0, index));
      yield { index: index + 1, needsEnglish };
    } else if (
      isWhitespaceCharacter(text[index + 1]) &&
      isEditorProofreadingEnglishSentenceBoundaryAt(text, index)
    ) {
      yield { index: skipWhitespaces(text, index + 1), needsEnglish: mark === '.' };
    }
  }
}

function findCandidates(text: string, continuesSentence = false): CapitalizationMatch[] {
  // Keyed by the start of the word, as two boundaries can lead to the same word. In "Done.\nnext"
  // the full stop yields 6 with `needsEnglish` and the line break yields 6 without it; the one
  // that needs no English wins, in either order.
  const matches = new Map<number, CapitalizationMatch>();
  for (const { index, needsEnglish } of findSentenceStarts(text, continuesSentence)) {
    const start = skipSentenceStartDecorations(text, index);
    const word = readSentenceInitialCandidateWord(text, start);
    if (!word || shouldSkipSentenceInitialWord(text, word, start + word.length)) continue;
    // Destructuring takes a whole code point, which may be two units long, so the remainder is cut
    // by `first.length` and not by 1.
    const [first = ''] = word;
    const correction = first.toUpperCase() + word.slice(first.length);
    matches.set(start, {
      start,
      end: start + word.length,
      original: word,
      correction,
      // A line that begins behind a full stop is found twice.
      needsEnglish: needsEnglish && matches.get(start)?.needsEnglish !== false,
    });
  }
  return [...matches.values()];
}

export const findSentenceInitialMatches = (text: string, continuesSentence?: boolean) =>
  withoutDoubtful(findCandidates(text, continuesSentence), text);

/**
 * A word at the very end of the text may still be growing, so it doesn't count as completed.
 */
function hasExplicitBoundaryAfterSentenceInitialMatch(
  text: string,
  { end }: EditorProofreadingRange,
): boolean {
  return end < text.length && !isEditorProofreadingWordCharacter(text[end]);
}

export const sentenceInitialCapitalizationChecker: EditorProofreadingChecker = {
  id: 'sentenceInitialCapitalization',
  checkKinds: ['wordCompleted', 'sentenceCompleted', 'paragraphCompleted', 'fullBlock'],
  check: async ({ snapshot, range }) => {
    const limits = normalizeEditorProofreadingRange(range, snapshot.text.length);
    const coverage = collectCompletedWordRangesInRange(snapshot, limits).map((each) => ({
      checkedRange: each,
      invalidationRange: each,
    }));
    // Searches the whole text, because whether a word opens a sentence depends on what comes
    // before the range.
    const found = findSentenceInitialMatches(snapshot.text, snapshot.continuesSentence);
    const matches = found.flatMap(({ needsEnglish: _, ...match }) => {
      // Cheap test first: matches that stick out of the range are dropped before their dependency
      // range is worked out.
      if (match.end > limits.end || match.start < limits.start) return [];
      const dependencyRange = getEditorProofreadingWordDependencyRange(snapshot, match);
      const isCompleted =
        dependencyRange &&
        isRangeInside(dependencyRange, limits) &&
        hasExplicitBoundaryAfterSentenceInitialMatch(snapshot.text, match);
      return isCompleted
        ? [{ type: 'sentenceInitialCapitalization' as const, ...match, dependencyRange }]
        : [];
    });
    return ok({ coverage, matches });
  },
};

/** Capitalises the first word of a sentence once it is completed. */
export const getSentenceCapitalizationCorrection: EditorAutoCorrectHandler = (input) => {
  const { inputText } = input;
  const isBoundary =
    isEditorProofreadingWordBoundaryInputText(inputText) ||
    isEditorProofreadingSentenceBoundaryInputText(inputText);
  // An address may follow, as in "example.com" and "mailto:", until there is a space.
  if (!isBoundary || /[.:]/.test(inputText)) return undefined;
  const {
    text,
    wordEnd: inputStart,
    findMatch,
    toCorrection,
    isProtected,
  } = createHandlerText(input);
  // When a space follows "hello:", the input starts at 6 but the word ends at 5, so the search has
  // to step back over the mark.
  const isBehindMark = /^\s/.test(inputText) && /[.:]/.test(text.charAt(inputStart - 1));
  const wordEnd = isBehindMark ? inputStart - 1 : inputStart;
  // The doubtful candidates are still included at this point, with their `needsEnglish` mark, and
  // go to `findMatch` as they are.
  const candidates = findCandidates(text, input.continuesSentence).filter((each) =>
    hasExplicitBoundaryAfterSentenceInitialMatch(text, each),
  );
  const match = findMatch(candidates, wordEnd);
  // Protected ranges play no part in finding candidates, so they are checked here, for the one
  // match that matters.
  if (!match || isProtected(match)) return undefined;
  return toCorrection(match);
};
