/*
 * Pins down where sentences and words begin and end, mostly with tables of a text and the piece
 * expected from it. Ranges are turned back into text before they are compared, so spaces at their
 * ends matter. The cases centre on full stops that end no sentence, on links and embedded objects,
 * and on text that is still being typed. The last table covers the step before that: which trigger
 * an input event leads to.
 */
import { expect, it } from 'vitest';
import {
  getEditorProofreadingCompletedSentenceRanges,
  getEditorProofreadingParagraphReviewSentenceRanges,
} from './completedSentences.ts';
import { getEditorProofreadingEnglishSentenceBoundaryDependencyStart } from './englishSentenceBoundary.ts';
import { getEditorProofreadingTriggerFromInputEvent } from './inputTrigger.ts';
import {
  expandToSentence,
  getEditorProofreadingSentenceRangeAtOffset,
  getEditorProofreadingSentenceRangeAtOffsetAcrossProtectedHoles,
} from './sentenceScanning.ts';
import { getEditorProofreadingRightCompletedWordRangeAfterBoundaryChange } from './sentenceStartChange.ts';
import { createSnapshot, rangeOf } from './testing/createSnapshot.ts';
import { diffEditorProofreadingTextRange } from './textDiff.ts';
import type { EditorProofreadingRange } from './types.ts';
import {
  expandToWord,
  getEditorProofreadingWordDependencyRange,
  getEditorProofreadingWordRangeAtOffset,
} from './words.ts';

const whole = (text: string) => ({ start: 0, end: text.length });

/** The text of a range, so that a failure is readable. */
const read = (text: string, range: EditorProofreadingRange | undefined) =>
  range && text.slice(range.start, range.end);

// The second column runs from the start of the dependency to the end of the text, including what
// follows the mark. In "on june 12. " the mark is at 10 and the dependency starts at 6, with the
// last letter of the month.
it.each([
  ['It costs 2.75 now', undefined],
  ['release 4.0.1.', '.1.'],
  ['e.g.', undefined],
  ['Dr.', undefined],
  ['Wait...', undefined],
  ['Plan B.', undefined],
  ['café.', undefined],
  ['Go home.', 'home.'],
  ['"Go home".', 'home".'],
  ['2. ', undefined],
  ['2.', '2.'],
  [' 2.', undefined],
  ['Done. 2. ', undefined],
  ['on june 12. ', 'e 12. '],
  ['Really?', '?'],
])('finds what the last full stop of "%s" depends on', (text, dependency) => {
  // A character that isn't there gives -1, so the larger index is the mark that exists: 6 for
  // "Really?".
  const mark = Math.max(text.lastIndexOf('.'), text.lastIndexOf('?'));
  const start = getEditorProofreadingEnglishSentenceBoundaryDependencyStart(text, mark);
  // Compares with undefined because 0 is a valid start, as for "2.".
  expect(start === undefined ? undefined : text.slice(start)).toBe(dependency);
});

// An English mark needs whitespace or the end of the range behind it, after any closing brackets;
// a Chinese one doesn't. A line break ends a sentence as well and takes the following whitespace
// along, so "One" ends at 6.
it.each([
  ['(It works.) Then', ['(It works.) ']],
  ['(It works.)Then', []],
  ['Hi!Yes', []],
  ['Hello world.', ['Hello world.']],
  ['你好。再见！好', ['你好。', '再见！']],
  ['One\n\n two. Dr. Lee came. three', ['One\n\n ', 'two. ', 'Dr. Lee came. ']],
  ['See www.firma.example now. Yes', ['See www.firma.example now. ']],
])('finds the completed sentences of "%s"', (text, sentences) => {
  const ranges = getEditorProofreadingCompletedSentenceRanges(createSnapshot(text), whole(text));
  expect(ranges.map((range) => read(text, range))).toEqual(sentences);
});

// The object cuts the first text, and "Read a " before it belongs to no sentence. In the second
// text, "!! " is a sentence of its own and is left out because it has no letter or digit.
it.each([
  ['Read a \uFFFC then go. End ', [' then go. ', 'End']],
  ['Yes. !! and so', ['Yes. ', 'and so']],
])('reviews sentences with text, and the unfinished last one: %s', (text, sentences) => {
  const ranges = getEditorProofreadingParagraphReviewSentenceRanges(
    createSnapshot(text),
    whole(text),
  );
  expect(ranges.map((range) => read(text, range))).toEqual(sentences);
});

it('finds the sentence at the caret, with or without the links in it', () => {
  const text = 'One. See www.firma.example now. ';
  const snapshot = createSnapshot(text);
  // Gives 28, inside the last word and behind the link, which spans 9 to 26.
  const offset = text.indexOf('now') + 1;
  expect(read(text, getEditorProofreadingSentenceRangeAtOffset(snapshot, offset))).toBe('now. ');
  expect(
    read(text, getEditorProofreadingSentenceRangeAtOffsetAcrossProtectedHoles(snapshot, offset)),
  ).toBe('See www.firma.example now. ');
  // Behind the space of a completed sentence no new one has begun yet.
  expect(getEditorProofreadingSentenceRangeAtOffset(snapshot, text.length)).toBeUndefined();
  expect(read(text, expandToSentence(rangeOf(text, 'See www'), snapshot))).toBe('See ');
});

// A completed word depends on the word before it and includes the space behind it. At the end of
// the text, or directly before an object, it doesn't count as completed.
it.each([
  ['the cat sat', 'cat', 'the cat '],
  ['the cat sat', 'sat', undefined],
  ['the cat www.firma.example', 'cat', 'the cat '],
  ['\uFFFCcat sat ', 'cat', 'cat '],
  ['the cat\uFFFC', 'cat', undefined],
])('finds what a word depends on once it is completed: %s, %s', (text, word, dependency) => {
  const range = getEditorProofreadingWordDependencyRange(createSnapshot(text), rangeOf(text, word));
  expect(read(text, range)).toBe(dependency);
});

it('finds the word at the caret, and widens ranges to words', () => {
  const text = 'the cat sat';
  const snapshot = createSnapshot(text);
  const wordAt = (offset: number) =>
    read(text, getEditorProofreadingWordRangeAtOffset(snapshot, offset));
  // Offset 7 is directly behind "cat" and still belongs to it. The unfinished "sat" stands alone,
  // and the end of the text at 11 gives nothing.
  expect([wordAt(5), wordAt(7), wordAt(9), wordAt(11)]).toEqual([
    'the cat ',
    'the cat ',
    'sat',
    undefined,
  ]);
  expect(read(text, expandToWord({ start: 7, end: 8 }, snapshot))).toBe('the cat ');
  expect(read(text, expandToWord({ start: 9, end: 10 }, snapshot))).toBe('sat');
});

// Adding a full stop, removing one, or adding the space behind it changes whether the next word
// starts a sentence. A comma doesn't, so the last row expects nothing.
it.each([
  ['I went home.so it goes', 'I went home. so it goes', 'home. so '],
  ['I went home so it goes', 'I went home. so it goes', 'home. so '],
  ['I went home. so it goes', 'I went home so it goes', 'home so '],
  ['I went home so it goes', 'I went home, so it goes', undefined],
])('finds the word whose capital an edit changes: %s → %s', (before, after, expected) => {
  const { rangeBefore, rangeAfter } = diffEditorProofreadingTextRange(before, after);
  const range = getEditorProofreadingRightCompletedWordRangeAfterBoundaryChange(
    createSnapshot(before),
    createSnapshot(after),
    rangeBefore,
    rangeAfter,
  );
  // The range refers to the text after the edit, so it must be read from there.
  expect(read(after, range)).toBe(expected);
});

// Composition comes before the input type: the same paragraph input is idle while composing. An
// event without an input type is idle too.
it.each([
  [{ inputType: 'insertText', data: 'a' }, 'idle'],
  [{ inputType: 'insertText', data: ' ' }, 'wordBoundary'],
  [{ inputType: 'insertText', data: '.' }, 'sentenceBoundary'],
  [{ inputType: 'insertText', data: '。' }, 'sentenceBoundary'],
  [{ inputType: 'insertParagraph', isComposing: true }, 'idle'],
  [{ inputType: 'insertParagraph' }, 'paragraphBoundary'],
  [{ inputType: 'insertFromPaste' }, 'contentChanged'],
  [{ inputType: 'insertFromYank' }, 'sentenceBoundary'],
  [{ inputType: 'historyUndo' }, 'contentChanged'],
  [{ inputType: 'deleteContentBackward' }, 'idle'],
  [{}, 'idle'],
])('reads the input %o as "%s"', (fields, trigger) => {
  expect(getEditorProofreadingTriggerFromInputEvent({ type: 'beforeinput', ...fields })).toBe(
    trigger,
  );
});
