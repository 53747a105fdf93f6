/*
 * Drives the editor by keys and mouse in a real browser, then compares its selection with expected
 * offsets or texts, and its painted caret and boxes with pixel positions. The tests mount through
 * renderOstrand, act, and let a frame pass by press or settle before they measure, because the
 * caret and the range boxes are read from rendered elements. Model and screen are checked apart:
 * getSelected reads the controller's value, getRangeBoxes the page. The wrapped-line checks run on
 * a Latin and a Hebrew text, so they have to hold in both writing directions.
 */
import { describe, expect, it } from 'vitest';
import { mouse, pointIn } from '../../../../../tests/support/browser/device.ts';
import { createHistoryPlugin, type Plugin } from '../../engine/index.ts';
import { findDOMNode } from '../dom/lookups.ts';
import { press, renderOstrand, settle } from '../testing/renderOstrand.tsx';

type Editor = Awaited<ReturnType<typeof renderOstrand>>;

/**
 * A caret gives a number and a stretch an array, so one table can hold both kinds of expectation.
 * A stretch over two paragraphs has one entry for each, cut to what is selected. A caret that is
 * not at a text point gives false, which matches no expected value here.
 */
const getSelected = ({ controller: { value } }: Editor) =>
  value.selection.isCollapsed
    ? value.selection.focus.isTextPoint && value.selection.focus.offset
    : value.document.getFragmentAtRange(value.selection).nodes.map(({ text }) => text);

const getBlock = ({ controller }: Editor, index: number) =>
  findDOMNode(controller.value.document.getChild(index)?.key ?? '');

const getRangeBoxes = ({ root }: Editor) =>
  [...root.querySelectorAll('.ostrand-range > div')].map((box) => box.getBoundingClientRect());

const createOwnCaret =
  (): Plugin['renderCaret'] =>
  ({ position: { left, top } }) => <i data-own style={{ position: 'absolute', left, top }} />;

describe('keys', () => {
  // The caret starts at 12, just before 'world' in a text of 17 characters. Shift and ArrowLeft
  // followed by ArrowRight end at 12, not 13, because the second arrow only collapses the stretch
  // from 11 to 12 to its right end. Two ArrowDowns end at 6, since the second one, from the last
  // line, goes to the end of the document.
  it.each([
    ['{ArrowLeft}', 11],
    ['{ArrowRight}{ArrowRight}', 14],
    ['{Home}', 0],
    ['{End}', 17],
    ['{Control>}{ArrowLeft}{/Control}', 6],
    ['{Shift>}{ArrowLeft}{ArrowLeft}{/Shift}', ['e ']],
    ['{Shift>}{ArrowLeft}{/Shift}{ArrowRight}', 12],
    ['{Shift>}{End}{/Shift}', ['world']],
    ['{Shift>}{Home}{/Shift}', ['Hello brave ']],
    ['{Control>}{Shift>}{ArrowRight}{/Shift}{/Control}', ['world']],
    ['{Control>}{Shift>}{End}{/Shift}{/Control}', ['world', 'Second']],
    ['{Shift>}{ArrowDown}{/Shift}', ['world', 'Second']],
    ['{Control>}a{/Control}', ['Hello brave world', 'Second']],
    ['{Control>}a{/Control}{ArrowLeft}', 0],
    ['{ArrowDown}{ArrowDown}', 6],
    ['{ArrowUp}', 0],
  ])('%s', async (keys, expected) => {
    const editor = await renderOstrand(['Hello brave world', 'Second']);
    await editor.placeCaret(0, 12);
    await press(keys);
    expect(getSelected(editor)).toEqual(expected);
  });

  it('the arrow keys mean left and right, also in Hebrew', async () => {
    const editor = await renderOstrand(['ניפגש ליד השער']);
    await editor.placeCaret(0, 3);
    const place = () => editor.caret()?.getBoundingClientRect().left ?? 0;
    const before = place();
    // Hebrew runs from right to left, so a step to the left goes forward in the text: 3 becomes 4,
    // and two steps to the right then lead back to 2.
    await press('{ArrowLeft}');
    expect(place()).toBeLessThan(before);
    expect(getSelected(editor)).toBe(4);
    await press('{ArrowRight}{ArrowRight}');
    expect(getSelected(editor)).toBe(2);
  });
});

it('the caret follows typing, also where a plug-in paints it', async () => {
  for (const renderCaret of [undefined, createOwnCaret()]) {
    const editor = await renderOstrand(['Hello'], renderCaret && { plugins: [{ renderCaret }] });
    const getLeft = () =>
      (editor.root.querySelector('[data-own]') ?? editor.caret())?.getBoundingClientRect().left;
    const getEnd = () => getBlock(editor, 0)?.querySelector('span')?.getBoundingClientRect().right;
    await editor.placeCaret(0, 5);
    await press(' world');
    // With -1 digits, toBeCloseTo accepts a difference below 5 pixels.
    expect(getLeft()).toBeCloseTo(getEnd() ?? 0, -1);
    editor.controller.setIsFocused(false);
    await settle();
    // Without focus neither kind of caret is in the page, so the optional chain ends in undefined.
    expect(getLeft()).toBeUndefined();
    editor.controller.setIsFocused(true);
    await settle();
    expect(getLeft()).toBeCloseTo(getEnd() ?? 0, -1);
    await editor.unmount();
  }
});

const long = 'One two three four five six seven eight nine ten eleven twelve thirteen fourteen';
const hebrew = 'ניפגש ליד השער הדרומי ונלך יחד דרך האולמות של המחסן החדש עד לחצר האחורית';

describe.each([
  ['Latin', long],
  ['Hebrew', hebrew],
])('a wrapped %s text', (_, text) => {
  it.each(['20px', '16px'])('is walked line by line at a line height of %s', async (lineHeight) => {
    const style = { width: 200, lineHeight };
    const editor = await renderOstrand([text, text], { style });
    await editor.placeCaret(0, 2);
    // Counts the lines of both paragraphs together, so the walk also crosses from one paragraph
    // into the next. A root 200 pixels high at 20px gives 10 lines.
    const lines = Math.round(editor.root.getBoundingClientRect().height / parseInt(lineHeight, 10));
    const getCaret = () => editor.caret()?.getBoundingClientRect() ?? new DOMRect();
    const tops = [getCaret().top];
    for (let line = 1; line < lines; line += 1) {
      await press('{ArrowDown}');
      tops.push(getCaret().top);
    }
    // The index counts in the sliced array, so tops[index] is the line before: tops of 0, 20 and
    // 40 give steps of 20 and 20. A stuck caret would show as 0, a skipped line as 40.
    const steps = tops.slice(1).map((top, index) => Math.round(top - (tops[index] ?? 0)));
    expect(steps).toEqual(Array(lines - 1).fill(parseInt(lineHeight, 10)));
    for (let line = lines - 2; line >= 0; line -= 1) {
      await press('{ArrowUp}');
      expect(getCaret().top).toBeCloseTo(tops[line] ?? 0, 0);
    }
  });

  it('has the ends of its lines under Home and End', async () => {
    const editor = await renderOstrand([text], { style: { width: 200 } });
    await editor.placeCaret(0, 40);
    const getTop = () => editor.caret()?.getBoundingClientRect().top ?? 0;
    const top = getTop();
    // The last Home is pressed at the start of a line already and must not climb to the line
    // above.
    for (const keys of ['{Home}', '{End}', '{Home}', '{Home}']) {
      await press(keys);
      expect(getTop(), keys).toBeCloseTo(top, 0);
    }
  });
});

describe('the mouse', () => {
  it('selects a word, a paragraph and a stretch, which a key deletes and undo brings back', async () => {
    const plugins = [createHistoryPlugin()];
    const editor = await renderOstrand(['Hello brave world', 'ניפגש ליד השער'], { plugins });
    const first = getBlock(editor, 0).getBoundingClientRect();
    const y = first.top + 10;
    await mouse.doubleClick({ x: first.left + 50, y });
    await settle();
    expect(getSelected(editor)).toEqual(['brave']);
    await mouse.click({ x: first.left + 50, y }, { clickCount: 3 });
    await settle();
    expect(getSelected(editor)).toEqual(['Hello brave world']);
    const text = editor.root.querySelectorAll('[data-ostrand-leaf]')[1];
    const end = pointIn(text, 0.5, 0.5);
    // The drag takes the first paragraph whole and ends in the middle of the second, at a letter
    // that depends on the font. That is why the second part is only checked to be a beginning of
    // its text.
    await mouse.drag({ x: first.left + 1, y }, { x: first.left + 90, y }, end);
    await settle();
    const [whole, part] = getSelected(editor) as string[];
    expect(whole).toBe('Hello brave world');
    expect('ניפגש ליד השער'.startsWith(part ?? '')).toBe(true);
    expect(getRangeBoxes(editor)).toHaveLength(2);
    await press('{Delete}');
    // Deleting joins what is left of the two paragraphs. Nothing is left of the first, so one
    // paragraph with the rest of the second remains, and a single undo restores both.
    expect(editor.shown()).toEqual(['ניפגש ליד השער'.slice(part?.length)]);
    await press('{Control>}z{/Control}');
    expect(editor.shown()).toEqual(['Hello brave world', 'ניפגש ליד השער']);
  });

  it('goes on by words after a double click; a right click beside the selection moves the caret', async () => {
    const editor = await renderOstrand(['Hello brave world']);
    const { left, top } = getBlock(editor, 0).getBoundingClientRect();
    const y = top + 10;
    await mouse.click({ x: left + 60, y });
    // Together with the click before, this press counts as a double click whose button stays down,
    // so the move that follows extends the selection by whole words.
    await mouse.down({ x: left + 60, y }, { clickCount: 2 });
    await mouse.move({ x: left + 105, y });
    await mouse.up({ x: left + 105, y });
    await settle();
    expect(getSelected(editor)).toEqual(['brave world']);
    await mouse.click({ x: left + 5, y }, { button: 'right' });
    await settle();
    expect(getSelected(editor)).toBe(0);
  });

  it('paints exactly the selected letters, with lines that touch', async () => {
    const editor = await renderOstrand([long], { style: { width: 200, lineHeight: '24px' } });
    await editor.placeCaret(0, 4);
    // The stretch starts behind 'One ' and ends two lines further down, so it needs three boxes:
    // the first is indented, the second begins at the block's left edge.
    await press('{Shift>}{ArrowDown}{ArrowDown}{/Shift}');
    const boxes = getRangeBoxes(editor);
    expect(boxes).toHaveLength(3);
    const block = getBlock(editor, 0).getBoundingClientRect();
    for (const [index, box] of boxes.entries()) {
      expect(Math.abs(box.top - block.top - 24 * index)).toBeLessThan(1);
      // A gap or an overlap between two lines would fail here. The last box has no successor and
      // is compared with itself.
      expect(box.bottom).toBeCloseTo(boxes[index + 1]?.top ?? box.bottom);
    }
    expect(boxes[0]?.left).toBeGreaterThan(block.left + 20);
    expect(boxes[1]?.left).toBeCloseTo(block.left, 0);
  });
});
