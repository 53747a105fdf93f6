/*
 * Plays the same keys, clicks and compositions in the editor and in a plain editable field of the
 * browser, and compares what both read at the end. No result is written down here: the browser's
 * field is the expectation. The table lists sequences by topic, each with its text, its caret and
 * its steps. `run` plays one of them on either field, since both have the same `Field` interface.
 * A sequence with a stated difference has to end differently in the two.
 */
import { describe, expect, it } from 'vitest';
import { mouse } from '../../../../tests/support/browser/device.ts';
import { asField, createPlainField, type Field, getLetter } from './testing/plainField.ts';
import { inputMethod, press, renderOstrand, settle } from './testing/renderOstrand.tsx';

/**
 * A string is pressed as keys. A function gets the field, as the place of a letter has to be
 * measured in the one that is being tested.
 */
type Step = string | ((field: Field) => Promise<unknown>);

interface Sequence {
  /** Paragraphs, with "|" for the caret. */
  text: string[];
  /**
   * Played in order, each awaited before the next. A key held in one step can stay down during
   * others, as Shift does around a click.
   */
  steps: Step[];
  /** Why the editor does something else than the browser's own field. */
  difference?: string;
}

/**
 * The ">" keeps the key down until the closing part, so `ctrl('{ArrowRight}{ArrowRight}')` holds
 * Control once for both arrows.
 */
const ctrl = (keys: string) => `{Control>}${keys}{/Control}`;
const shift = (keys: string) => `{Shift>}${keys}{/Shift}`;
/**
 * Shift is nested in Control: Control goes down first and comes up last.
 */
const ctrlShift = (keys: string) => ctrl(shift(keys));

/**
 * These return functions, so that nothing is composed while the table is being built. The text
 * goes to whatever has the focus, which is why the field is not used.
 */
const compose = (text: string) => () => inputMethod.compose(text);
const commit = (text: string) => () => inputMethod.commit(text);

/** The left or right part of a letter. */
const at = (field: Field, paragraph: number, offset: number, across = 0.2) => {
  // A fifth of the way into the letter is nearer to its left edge. In text from left to right a
  // click there means the caret before that letter: offset 2 in "Hello" is between "e" and the
  // first "l".
  const { left, top, width, height } = getLetter(field, paragraph, offset);
  return { x: left + width * across, y: top + height / 2 };
};
const click =
  (paragraph: number, offset: number, count = 1): Step =>
  async (field) => {
    const place = at(field, paragraph, offset);
    // A double click is sent as a first click with count 1 and a second with count 2, all at the
    // place measured before the first.
    for (let clickCount = 1; clickCount <= count; clickCount += 1) {
      await mouse.click(place, { clickCount });
    }
    await settle();
  };
const drag =
  (from: [number, number], to: [number, number], count = 1): Step =>
  async (field) => {
    const start = at(field, ...from);
    // Stops one short of `count`, because the press that begins the drag is the last click. With a
    // count of 2 there is one whole click, and then a press with count 2 that is held while the
    // mouse moves.
    for (let clickCount = 1; clickCount < count; clickCount += 1) {
      await mouse.click(start, { clickCount });
    }
    await mouse.down(start, { clickCount: count });
    // The target is measured after the press, and again for the release, in case the letters have
    // moved in the meantime.
    await mouse.move(at(field, ...to));
    await mouse.up(at(field, ...to), { clickCount: count });
    await settle();
  };

/**
 * Always one paragraph; a slash in the text would stay there as a letter.
 */
const sentence = (text: string, ...steps: Step[]): Sequence => ({ text: [text], steps });
/**
 * Each slash ends a paragraph, so "one|//two" has an empty one in the middle.
 */
const lines = (text: string, ...steps: Step[]): Sequence => ({ text: text.split('/'), steps });
/**
 * Copies the sequence and adds the reason, which turns the comparison at the end into its
 * opposite.
 */
const but = (difference: string, sequence: Sequence): Sequence => ({ ...sequence, difference });

const toParagraphEdge = 'As in word processors, the caret goes to the edge of the paragraph.';
const fromStart = 'From a selection, the caret goes up and down from where the selection starts.';

// Wraps several times.
const long = 'One two three four five six seven eight nine ten eleven twelve thirteen fourteen';
/**
 * Runs from right to left, while the slices below count in the order of reading. Offset 3 is
 * inside the first word and offset 8 inside the second, before its last letter.
 */
const hebrew = 'ניפגש ליד השער הדרומי';
/**
 * Three emoji held together by two joiners: 8 code units that show as one picture. Behind "a" and
 * this one, the caret's offset is 9.
 */
const family = '👨‍👩‍👧';

/**
 * The names become the titles of the test groups. Where `long` is cut at 5, the caret is inside
 * "two"; at 40 it is just before "nine". Many sequences end by typing "x", which shows in the text
 * itself where the caret was, also where two places have the same offset or look alike.
 */
const groups: Record<string, Sequence[]> = {
  'the arrow keys': [
    sentence('Hello| world', '{ArrowLeft}'),
    sentence('Hello| world', '{ArrowRight}{ArrowRight}'),
    lines('one|/two', '{ArrowRight}'),
    lines('one/|two', '{ArrowLeft}'),
    lines('|one/two', '{ArrowLeft}'),
    lines('one/two|', '{ArrowRight}'),
    lines('Hello brave| world/Second', '{ArrowDown}'),
    lines('Hello/Se|cond', '{ArrowUp}'),
    lines('Hello| world/x/Another one', '{ArrowDown}{ArrowDown}'),
    lines('Hel|lo/Second', '{ArrowUp}'),
    lines('Hello/Sec|ond', '{ArrowDown}'),
    lines('one|//two', '{ArrowRight}{ArrowRight}'),
    lines('one|//two', '{ArrowDown}x'),
    sentence(`a${family}|b`, '{ArrowLeft}x'),
    sentence(`a|${family}b`, '{ArrowRight}x'),
    sentence('e\u0301|a', '{ArrowLeft}x'),
  ],
  'words, lines, paragraphs and pages': [
    sentence('Hello brave| world', ctrl('{ArrowLeft}')),
    sentence('Hello |brave world', ctrl('{ArrowLeft}')),
    sentence('Hello| brave world', ctrl('{ArrowRight}')),
    sentence('Hello br|ave world', ctrl('{ArrowRight}')),
    sentence('one, |two; three', ctrl('{ArrowRight}{ArrowRight}')),
    sentence("don't| stop", ctrl('{ArrowLeft}')),
    lines('one/|two', ctrl('{ArrowLeft}')),
    lines('one|/two', ctrl('{ArrowRight}')),
    sentence('Hello brave| world', '{Home}'),
    sentence('Hello brave| world', '{End}'),
    lines('one/t|wo', ctrl('{Home}')),
    lines('o|ne/two', ctrl('{End}')),
    but(toParagraphEdge, lines('one/t|wo/three', ctrl('{ArrowUp}'))),
    but(toParagraphEdge, lines('one/t|wo/three', ctrl('{ArrowDown}'))),
    lines('a|a/b/c/d', '{PageDown}'),
    lines('aaaa/b/c/ddd|d', '{PageUp}'),
  ],
  'wrapped lines': [
    sentence(`${long.slice(0, 5)}|${long.slice(5)}`, '{ArrowDown}'),
    sentence(`${long.slice(0, 5)}|${long.slice(5)}`, '{ArrowDown}{ArrowDown}{ArrowUp}'),
    sentence(`${long.slice(0, 40)}|${long.slice(40)}`, '{Home}'),
    sentence(`${long.slice(0, 40)}|${long.slice(40)}`, '{End}'),
    sentence(`${long.slice(0, 40)}|${long.slice(40)}`, '{Home}{Home}{End}{End}'),
    sentence(`${long.slice(0, 40)}|${long.slice(40)}`, '{Home}x'),
    sentence(`${long.slice(0, 40)}|${long.slice(40)}`, '{End}x'),
    sentence(`${long.slice(0, 40)}|${long.slice(40)}`, shift('{Home}')),
    sentence(`${long.slice(0, 40)}|${long.slice(40)}`, shift('{End}')),
    sentence(`${long.slice(0, 40)}|${long.slice(40)}`, shift('{ArrowDown}')),
    sentence(`|${long}`, shift('{ArrowDown}{ArrowDown}')),
    sentence(`${long.slice(0, 40)}|${long.slice(40)}`, shift('{Home}{Home}')),
    sentence(`${long.slice(0, 40)}|${long.slice(40)}`, ctrl('{End}'), '{ArrowUp}'),
  ],
  'selecting by keys': [
    sentence('Hello| world', shift('{ArrowLeft}{ArrowLeft}')),
    sentence('Hello| world', shift('{ArrowRight}{ArrowRight}{ArrowLeft}')),
    sentence('Hello| world', shift('{ArrowLeft}'), '{ArrowRight}'),
    sentence('Hello| world', shift('{ArrowRight}{ArrowRight}'), '{ArrowLeft}'),
    sentence('Hello brave| world', ctrlShift('{ArrowLeft}{ArrowLeft}')),
    sentence('Hello| brave world', ctrlShift('{ArrowRight}')),
    sentence('Hello brave| world', shift('{Home}')),
    sentence('Hello brave| world', shift('{End}')),
    sentence('Hello brave| world', shift('{End}{Home}')),
    lines('one/t|wo/three', ctrlShift('{Home}')),
    lines('one/t|wo/three', ctrlShift('{End}')),
    lines('Hello| world/Second line', shift('{ArrowDown}')),
    lines('Hello world/Second| line', shift('{ArrowUp}')),
    but(fromStart, lines('Hello| world/Second line', shift('{ArrowDown}'), '{ArrowUp}')),
    but(fromStart, lines('Hello| world/Second line', shift('{ArrowDown}'), '{ArrowDown}')),
    lines('Hello| world/Second', shift('{ArrowDown}{ArrowDown}')),
    lines('Hello| world/x/Another one', shift('{ArrowDown}{ArrowDown}')),
    lines('Hello world/x/Anoth|er one', shift('{ArrowUp}{ArrowUp}')),
    lines('one/t|wo/three', ctrl('a')),
    lines('one/t|wo/three', ctrl('a'), '{ArrowRight}'),
    lines('one/t|wo/three', ctrl('a'), 'x'),
  ],
  'the mouse': [
    sentence('Hello| world', click(0, 2)),
    lines('|one/two', click(1, 1)),
    sentence('|Hello brave world', click(0, 8, 2)),
    sentence('|Hello brave world', click(0, 5, 2)),
    sentence('|one, two', click(0, 3, 2)),
    sentence("|I don't know", click(0, 4, 2)),
    but(
      'A paragraph ends with its text, so that typing over it leaves the next one alone.',
      lines('|Hello brave world/Second', click(0, 8, 3)),
    ),
    sentence('|Hello brave world', drag([0, 2], [0, 8])),
    lines('|Hello brave world/Second', drag([1, 3], [0, 8])),
    sentence('|One two three four', drag([0, 5], [0, 10], 2)),
    sentence('|Hello brave world', click(0, 2), '{Shift>}', click(0, 8), '{/Shift}'),
    sentence('|Hello brave world', click(0, 8, 2), '{ArrowLeft}'),
    sentence('|Hello brave world', click(0, 8, 2), shift('{ArrowRight}')),
    sentence('|Hello brave world', click(0, 8, 2), 'x'),
  ],
  deleting: [
    sentence('Hello| world', '{Backspace}{Backspace}'),
    sentence('Hello| world', '{Delete}{Delete}'),
    lines('one/|two', '{Backspace}'),
    lines('one|/two', '{Delete}'),
    lines('|one/two', '{Backspace}'),
    lines('one/two|', '{Delete}'),
    lines('one//|two', '{Backspace}'),
    sentence('Hello brave| world', ctrl('{Backspace}')),
    sentence('Hello brave |world', ctrl('{Backspace}')),
    sentence('Hello| brave world', ctrl('{Delete}')),
    sentence('Hello |brave world', ctrl('{Delete}')),
    sentence('one, two|', ctrl('{Backspace}{Backspace}')),
    sentence(`a${family}|b`, '{Backspace}'),
    sentence(`a|${family}b`, '{Delete}'),
    sentence('👍🏽|', '{Backspace}'),
    sentence('🇩🇪🇫🇷|', '{Backspace}'),
    sentence('e\u0301|', '{Backspace}'),
    lines('Hello| world/Second line', shift('{ArrowDown}'), '{Backspace}'),
  ],
  'Enter and typing': [
    sentence('Hello| world', '{Enter}'),
    sentence('Hello| world', '{Enter}x'),
    sentence('Hello|', '{Enter}{Enter}x'),
    sentence('|Hello', '{Enter}{ArrowUp}x'),
    sentence('Hello| world', shift('{Enter}'), 'x'),
    sentence('Hello brave| world', shift('{Home}'), '{Enter}'),
    sentence('Hello|', '  x '),
    sentence('Hello|', commit('👍🏽'), 'x'),
  ],
  'dead keys and input methods': [
    sentence('caf|', compose('´'), commit('é'), 's'),
    sentence('a|b', compose('に'), compose('にほん'), commit('日本'), 'x'),
    sentence('a|b', compose('ni'), compose('ni h'), commit('你好')),
    sentence('a|b', compose('に'), compose(''), 'x'),
    sentence('Hello| world', shift('{ArrowLeft}{ArrowLeft}'), compose('に'), commit('日')),
    sentence('日本|語', '{Backspace}x'),
    sentence('日本語を|勉強する', ctrl('{ArrowRight}')),
    sentence('|日本語を勉強する', click(0, 1, 2)),
  ],
  'Hebrew and mixed text': [
    sentence(`${hebrew.slice(0, 3)}|${hebrew.slice(3)}`, '{ArrowLeft}'),
    sentence(`${hebrew.slice(0, 3)}|${hebrew.slice(3)}`, '{ArrowRight}'),
    sentence(`${hebrew.slice(0, 8)}|${hebrew.slice(8)}`, ctrl('{ArrowLeft}')),
    sentence(`${hebrew.slice(0, 8)}|${hebrew.slice(8)}`, ctrl('{ArrowRight}')),
    sentence(`${hebrew.slice(0, 8)}|${hebrew.slice(8)}`, '{Home}'),
    sentence(`${hebrew.slice(0, 8)}|${hebrew.slice(8)}`, '{End}'),
    sentence(`${hebrew.slice(0, 8)}|${hebrew.slice(8)}`, shift('{ArrowLeft}{ArrowLeft}')),
    sentence(`${hebrew.slice(0, 8)}|${hebrew.slice(8)}`, '{Backspace}x'),
    sentence('abc |שלום def', '{ArrowRight}'),
    sentence('abc שלום| def', '{ArrowRight}'),
    sentence('abc של|ום def', '{ArrowLeft}'),
    sentence('abc של|ום def', '{Backspace}'),
    sentence('|abc שלום def', click(0, 6, 2)),
  ],
};

/**
 * The same width and font twice: as a style object for the editor, where React reads 240 as
 * pixels, and as CSS text for the plain field. Change them together, or lines wrap at other words
 * and letters lie elsewhere, and the two fields differ for no reason of behavior.
 */
const style = { width: 240, font: '16px/20px Arial, sans-serif' };
const css = 'width: 240px; font: 16px/20px Arial, sans-serif';

async function run(field: Field, { text, steps }: Sequence) {
  // Finds the paragraph with the mark, whose index is also the caret's offset, as the mark itself
  // is left out of the field's text. "one" and "t|wo" give paragraph 1, offset 1.
  const paragraph = text.findIndex((each) => each.includes('|'));
  await field.placeCaret(paragraph, text[paragraph]?.indexOf('|') ?? 0);
  for (const step of steps) {
    if (typeof step === 'string') await press(step);
    else await step(field);
  }
  return field.read();
}

// Each topic becomes a group, and each sequence a test in it.
describe.each(Object.entries(groups))('%s', (_, sequences) => {
  it.each(
    sequences.map((sequence) => {
      // Functions have no readable form, so the title has "…" for a click, a drag or a
      // composition. Sequences that differ only in these can have the same title.
      const steps = sequence.steps.map((step) => (typeof step === 'string' ? step : '…')).join(' ');
      return [`${sequence.text.join(' / ')}: ${steps}`, sequence] as const;
    }),
  )('%s', async (_, sequence) => {
    const texts = sequence.text.map((text) => text.replace('|', ''));
    // The editor plays the whole sequence before the plain field is even made. Both need the
    // focus, the keyboard and the mouse, which the page has only once.
    const editor = await run(asField(await renderOstrand(texts, { style })), sequence);
    const plain = await run(createPlainField(texts, css), sequence);
    // A stated difference is checked too: once the editor does the same as the browser, this
    // fails, and the sequence no longer needs its `but`.
    if (sequence.difference) expect(editor).not.toEqual(plain);
    else expect(editor).toEqual(plain);
  });
});
