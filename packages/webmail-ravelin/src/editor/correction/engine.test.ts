/*
 * Tests the plain functions of the corrections with made-up data, without an editor or a page:
 * nodes and marks are bare objects with just the fields that are needed. Several tests are tables
 * of cases, with texts given by their lengths or results written in a short notation. The last
 * test writes to SpellCache, the shared state that validWordToken reads.
 */
import { expect, test } from 'vitest';
import {
  correctResultFilter,
  getCorrectInfoByPosition,
  splitIntoSegments,
} from './correctionDisplay.ts';
import {
  adjustCorrectResultIndex,
  CORRECT_MAX_LENGTH,
  CORRECT_MAX_LIST_LENGTH,
  combindToCorrect,
  ignoreCorrectResultFilter,
  splitText,
} from './correctionProcessor.ts';
import type { CorrectionEdit, CorrectionItem } from './corrections.ts';
import { followText } from './followText.ts';
import { SpellCache } from './SpellCache.ts';
import { cleanQuotes, validWordToken, wordTokenizer } from './words.ts';

const max = CORRECT_MAX_LENGTH;
const toEdit = (pos: number, src: string, tgt = '', confidence = '1'): CorrectionEdit => ({
  pos: String(pos),
  src,
  tgt,
  confidence,
});

test.each([
  ['all that fit', [3, 4], 0, 2],
  ['up to the limit', [max - 4, 4, 1], 0, 2],
  ['from where the last request ended', [max, 4, max - 4, 1], 1, 3],
  ['no more than the service takes', Array(CORRECT_MAX_LIST_LENGTH + 1).fill(1), 0, 50],
])('a request holds %s', (_case, lengths, start, next) => {
  const texts = lengths.map((length) => 'x'.repeat(length));
  // In the second case 3996 and 4 make exactly 4000, so the third text no longer fits.
  const { requestList, nextIndex } = combindToCorrect(texts, start);
  expect(nextIndex).toBe(next);
  expect(requestList).toEqual(texts.slice(start, next));
});

test('a long text is cut between sentences, and its results find their way back', () => {
  const text = `One. Two！ \n${'x'.repeat(max + 3)}`;
  const pieces = splitText(text);
  // The blank between '！' at 8 and the line break at 10 makes no piece, so the third one starts at
  // 11. It is cut after max characters, and the last starts at 12 + max.
  expect(pieces.map(({ start, text: { length } }) => [start, length])).toEqual([
    [0, 3],
    [4, 4],
    [11, max],
    [12 + max, 2],
  ]);
  const results = [{ edits: [toEdit(1, 'Two', 'Too')], extend: { index: '0' } }];
  // The request began with piece 1, which starts at 4, so position 1 becomes 5.
  const [moved] = adjustCorrectResultIndex(pieces, results, 1);
  expect(moved).toEqual({ edits: [toEdit(5, 'Two', 'Too')], extend: { index: '1' } });
  expect(splitText('. ! ')).toEqual([]);
});

test.each([
  ['abcdef', [[2, 'cd']], 'ab [cd] ef'],
  // Two at one place, one inside another, one at the end, and one whose mistake isn't there.
  [
    'abcdef',
    [
      [0, 'abc'],
      [0, 'ab'],
      [1, 'b'],
      [6, 'x'],
      [3, 'x'],
    ],
    '[ab] cdef',
  ],
  ['ab', [[1, '']], 'a [b]'],
] as [string, [number, string][], string][])('cuts %j into segments', (text, edits, expected) => {
  // Of the two edits at 0 the later one, 'ab', is kept, and the edit inside it gets no segment.
  const found = correctResultFilter({}, { edits: edits.map(([pos, src]) => toEdit(pos, src)) });
  const segments = splitIntoSegments(text, found);
  expect(segments.map((one) => (one.edit ? `[${one.text}]` : one.text)).join(' ')).toBe(expected);
});

test('shows only what the host accepts and the user has not ignored', () => {
  const edits = [toEdit(0, 'a', 'b', '0.3'), toEdit(2, 'teh', 'the'), toEdit(9, 'wich', '')];
  const answer = { correctResult: [{ edits }, {}] };
  // Ignoring removes 'wich' from the answer itself, and the host's function refuses 'a' at 0.3, so
  // position 2 is left.
  ignoreCorrectResultFilter({ __oCorrectIgnoreWords: new Map([['wich', 'which']]) }, answer);
  const cfg_smartcorrect_accept_func = (confidence?: string) => Number(confidence) > 0.5;
  const shown = correctResultFilter(
    { cfg_smartcorrect_accept_func },
    answer.correctResult[0] ?? {},
  );
  expect([...shown.keys()]).toEqual([2]);
});

test.each([
  ['I know teh man', 'teh:7'],
  ['I know wich teh man', 'teh:12'],
  ['I know teh old man', 'teh:7'],
  ['I know teh, man', 'teh:7'],
  ['I know tehn man', ''],
  ['I know ateh man', ''],
  ['I know the man', ''],
  ['', ''],
])('after writing "%s", the mark of a mistake is at "%s"', (after, expected) => {
  // 'teh' spans 7 to 10. Writing 'wich ' before it moves it by 5 to 12, and a comma beside it does
  // no harm, but a letter beside it makes another word, so the edit goes.
  const target = { edits: [toEdit(7, 'teh', 'the')] };
  const markedText = 'I know teh man';
  const node = { data: after } as Text;
  followText({ node, sourceText: markedText, markedText, target });
  expect(target.edits.map(({ src, pos }) => `${src}:${pos}`).join()).toBe(expected);
});

test.each([
  [144, 44, true],
  [145, 50, false],
  [99, 50, false],
  [120, 43, false],
  [120, 66, true],
])('finds a mark at %i, %i: %s', (x, y, isHit) => {
  // The mark spans 100 to 120 across and 50 to 66 down. It can be hit up to 24 pixels further
  // right and 6 further up, as at 144, 44, but not to its left, where 99 misses.
  const mark = { correctNode: {} as HTMLElement, left: 100, width: 20, top: 50, height: 16 };
  const edit = { ...toEdit(0, 'a'), correctNodes: [mark] };
  // The edit without marks comes first and has to be passed over.
  const item = { target: { edits: [toEdit(0, 'b'), edit] } } as CorrectionItem;
  const hit = getCorrectInfoByPosition({ __oCorrectCache: [item] }, x, y);
  expect(hit?.editIndex).toBe(isHit ? 1 : undefined);
});

test('finds the words that a dictionary could know', () => {
  const text = `Don’t ask 'teh' B2B A, ann@example.com https://x.org/teh C:\\temp www.teh.com (well-known) 你好 naïve and/or`;
  const words = [...wordTokenizer(text)];
  // A start is that of the token with its quotes, so it is compared before cleanQuotes.
  expect(words.every((word) => text.startsWith(word.text, word.start))).toBe(true);
  expect(
    words
      .map((word) => word.text)
      .filter(validWordToken)
      .map(cleanQuotes),
  ).toEqual([...['Don’t', 'ask', 'teh', 'well', 'known', 'naïve', 'and', 'or']]);
});

test('suggestions are for a word as it is written, and ignoring is for all its forms', () => {
  SpellCache.setSuggestion('Monda', ['Monday']);
  SpellCache.setSuggestion('none', []);
  expect([SpellCache.getSuggestion('Monda'), SpellCache.getSuggestion('monda')]).toEqual([
    ['Monday'],
    undefined,
  ]);
  // An empty list counts as no suggestion.
  expect(SpellCache.getSuggestion('none')).toBeUndefined();
  SpellCache.setIgnore('Monda');
  expect([validWordToken('monda'), validWordToken('Monda'), validWordToken('Monde')]).toEqual([
    ...[false, false, true],
  ]);
});
