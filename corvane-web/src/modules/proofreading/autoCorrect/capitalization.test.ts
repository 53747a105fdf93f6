/*
 * Tests the two capitalisation rules, for sentence beginnings and for the English pronoun "i", in
 * both of their uses. `check` runs a checker over a finished text and reports corrections and
 * covered stretches. `type` plays the last keystroke of a text to an auto-correct handler and
 * returns the text after the correction. Many rows hold text in other languages, where a small
 * letter may be right and must stay.
 */
import { unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { createSnapshot, rangeOf } from '../engine/testing/createSnapshot.ts';
import type { EditorProofreadingChecker } from '../engine/types.ts';
import type { EditorAutoCorrectHandler } from './autoCorrectHandler.ts';
import {
  englishPronounCapitalizationChecker,
  getEnglishPronounCapitalizationCorrection,
} from './englishPronounCapitalization.ts';
import {
  getSentenceCapitalizationCorrection,
  sentenceInitialCapitalizationChecker,
} from './sentenceInitialCapitalization.ts';

/**
 * Without a `range` the whole text is checked. Matches become strings such as `hello>Hello`, and
 * coverage becomes the pieces of text it spans, so that the expected values can be read without
 * counting offsets.
 */
async function check(
  checker: EditorProofreadingChecker,
  text: string,
  range = { start: 0, end: text.length },
) {
  const result = await checker.check({ snapshot: createSnapshot(text), range, scope: 'block' });
  const { matches, coverage } = unwrap(result);
  return {
    corrections: matches.map(({ original, correction }) => `${original}>${correction}`),
    covered: coverage.map(({ checkedRange: { start, end } }) => text.slice(start, end)),
  };
}

// The texts end with a space because a word counts only when something follows it: the last row, a
// bare `thanks`, yields nothing.
it.each([
  ['hello world. this is it. ', ['hello>Hello', 'this>This']],
  ['Hello.world is ours. ', []],
  ['First line.\nsecond line. ', ['second>Second']],
  ['好的。thanks a lot. ', ['thanks>Thanks']],
  ['“hello,” she said. 🙂 👩‍👩‍👧 (thanks) ', ['hello>Hello', 'thanks>Thanks']],
  ['iPhone first. npmRun next. eBay last. ', []],
  ['Done. www.harbour.example is up. anna@harbour.example wrote. ', []],
  ['notes.txt is here. /etc/hosts too. a) first. ', []],
  ['He is Dr. no one knows. e.g. this one. ', []],
  ['i think so. i’m sure. ', []],
  ['Please note the avg. price and the qty. of both. ', []],
  // A full stop can be that of an abbreviation, unless the text is English.
  ['Wir kommen bzw. ihr kommt. was meinst du? dann los! gut. ', ['dann>Dann', 'gut>Gut']],
  ['Vi ses kl. ni hos oss, el. hos dere. ', []],
  ['Thanks. see you tomorrow. ', ['see>See']],
  ['Hallo Anna,\nwir kommen. ', []],
  ['Hi Anna,\nwe are on our way. ', ['we>We']],
  // Not the pronoun, but the first word of a sentence all the same.
  ['i morgen kommer skibet. ', ['i>I']],
  ['thanks', []],
])('finds sentences that begin with a small letter: %j', async (text, expected) => {
  const { corrections } = await check(sentenceInitialCapitalizationChecker, text);
  expect(corrections).toEqual(expected);
});

it('leaves the letter behind a greeting to its language', async () => {
  const check = async (text: string) => {
    // The flag says that the paragraph above ended with a comma. The first word is then in doubt:
    // German goes on with a small letter there, English does not.
    const snapshot = { ...createSnapshot(text), continuesSentence: true };
    const range = { start: 0, end: text.length };
    return unwrap(
      await sentenceInitialCapitalizationChecker.check({ snapshot, range, scope: 'block' }),
    );
  };
  expect((await check('wir haben die Unterlagen erhalten. ')).matches).toEqual([]);
  expect((await check('we have received the documents. ')).matches).toHaveLength(1);
});

it('covers each completed word of the range, with the word before it', async () => {
  const text = 'One iPhone left. last';
  const whole = await check(sentenceInitialCapitalizationChecker, text);
  // A stretch ends with the character that completes its word and begins with the word before, if
  // there is one. The final `last` is missing because nothing follows it yet.
  expect(whole.covered).toEqual(['One ', 'One iPhone ', 'iPhone left.']);
  // This range runs from 1 to 11. `One iPhone ` starts at 0 and `iPhone left.` ends at 16, so no
  // stretch lies wholly inside and none is covered.
  const part = await check(sentenceInitialCapitalizationChecker, text, rangeOf(text, 'ne iPhone '));
  expect(part.covered).toEqual([]);
});

it.each([
  ['so i think ', ['i>I'], [' i ']],
  ["i'm here and i’ve seen it ", ["i'm>I'm", 'i’ve>I’ve'], ["i'm ", ' i’ve ']],
  ['hi, ii and iPhone ', [], []],
  ['I see, i, too ', [], ['I ', ' i,']],
  ['see `i think` and https://a.example/i now ', [], []],
  ['so i', [], []],
])('finds the pronoun "i": %j', async (text, corrections, covered) => {
  const result = await check(englishPronounCapitalizationChecker, text);
  expect(result).toEqual({ corrections, covered });
});

/**
 * Treats the last character as the input and the rest as already typed: `hello ` becomes `hello`
 * plus a space. Returns undefined if the handler leaves the text alone, which keeps "no
 * correction" apart from a corrected text.
 */
const type = (
  handler: EditorAutoCorrectHandler,
  text: string,
  textBeforeNode = '',
  continuesSentence = false,
) => {
  const correction = handler({
    continuesSentence,
    textBeforeNode,
    textBeforeInput: text.slice(0, -1),
    inputText: text.slice(-1),
    textAfterInput: '',
  });
  if (!correction) return undefined;
  const { range, replacementText } = correction;
  // The range counts from the start of the node, so it is applied to `text` without
  // `textBeforeNode`. With `We are here. ` in front, the `t` of `this ` is at 13 in the line but
  // at 0 here.
  return text.slice(0, range.start) + replacementText + text.slice(range.end);
};

// A correction belongs to the keystroke that completes a word: `they,` is corrected at the comma,
// and the space after it changes nothing more. A word in doubt is corrected when a later word
// first shows that the text is English. `for ` does that for `thanks`; at `your ` the text was
// English already.
it.each([
  ['hello ', 'Hello '],
  ['We are ready. they, ', undefined],
  ['We are ready. they,', 'We are ready. They,'],
  // Only the last word tells the language.
  ['Ok. thanks for ', 'Ok. Thanks for '],
  ['Ok. thanks for your ', undefined],
  ['Wir kommen bzw. ihr ', undefined],
  ['iPhone ', undefined],
  // These may become addresses.
  ['example.', undefined],
  ['mailto:', undefined],
  ['www ', undefined],
  ['thanks. ', 'Thanks. '],
  ['agenda: ', 'Agenda: '],
  ['a. ', undefined],
  // Already in mid-sentence, behind a formatted word.
  [' note ', undefined, 'Please'],
  ['this ', 'This ', 'We are here. '],
])('capitalises a completed word while the user types: %j', (text, expected, before = '') => {
  expect(type(getSentenceCapitalizationCorrection, text, before)).toBe(expected);
});

it.each([
  ['thanks for your help', 'Thanks for your help'],
  ['wir haben die Unterlagen', 'wir haben die Unterlagen'],
  ['ti mando i documenti', 'ti mando i documenti'],
])('corrects the line after a greeting once it is English: %j', (line, expected) => {
  // Types the line word by word and carries each correction into the next step, as an editor
  // would. A step without a correction keeps the typed text. The row passes whichever word first
  // shows the language, since only the final line is compared.
  let text = '';
  for (const word of line.split(' ')) {
    const typed = `${text}${word} `;
    text = type(getSentenceCapitalizationCorrection, typed, '', true) ?? typed;
  }
  // The loop puts a space behind each word, so the last one has to go.
  expect(text.trim()).toBe(expected);
});

// The pronoun waits for proof of English, too: `so i ` is left alone, `think ` brings the
// correction, and `the ` after that brings none. The last two rows split the line between nodes:
// behind `wifi-x` the typed `i` only ends a longer word, while behind `Anna told me that ` it
// stands alone and is corrected as if typed in one node.
it.each([
  ['so i ', undefined],
  ['so i think ', 'so I think '],
  ['so i think the ', undefined],
  ["so i'm ", "so I'm "],
  ['I told them that i,', undefined],
  ['Anna told me that i ', 'Anna told me that I '],
  // Here it means "in", "the" and "and", however much English is around.
  ['Skibet ankommer i ', undefined],
  ['Vi ses i morgen, thanks ', undefined],
  ['From tirsdag har vi et call i ', undefined],
  ['Fartyget kommer i ', undefined],
  ['So che i ', undefined],
  ['Ho ricevuto i ', undefined],
  ['Mamy call i ', undefined],
  ['Pozdrawiam serdecznie i ', undefined],
  ['Bon dia, us envio el pla i ', undefined],
  ['Ses i London, have a nice ', undefined],
  [' ', undefined, 'so i'],
  ['i ', undefined, 'we need the wifi-x'],
  ['i ', 'I ', 'Anna told me that '],
])('capitalises the pronoun while the user types: %j', (text, expected, before = '') => {
  expect(type(getEnglishPronounCapitalizationCorrection, text, before)).toBe(expected);
});
