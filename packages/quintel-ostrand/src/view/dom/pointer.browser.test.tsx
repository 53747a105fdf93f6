/*
 * Clicks in a rendered editor and checks both the place that the model selects and the caret that
 * the page shows. The tests take the places to click from boxes measured in the page, so they
 * don't depend on the width of a letter. Both results matter, because one offset can be shown in
 * two places where a line wraps.
 */
import { describe, expect, it } from 'vitest';
import { mouse } from '../../../../../tests/support/browser/device.ts';
import { TextPoint } from '../../model/index.ts';
import { press, renderOstrand, settle, withMention } from '../testing/renderOstrand.tsx';
import { createRange, findDOMPoint } from './points.ts';

type Editor = Awaited<ReturnType<typeof renderOstrand>>;

/**
 * Spares the tests a check for undefined: a wrong paragraph number fails here and not in a later
 * expectation.
 */
function getText({ controller }: Editor, paragraph = 0) {
  const text = controller.value.document.getChild(paragraph)?.getFirstText();
  if (!text) throw new Error(`There is no paragraph ${paragraph}`);
  return text;
}

/** The box of the letter behind an offset. */
function measure(editor: Editor, offset: number, paragraph = 0): DOMRect {
  const { key } = getText(editor, paragraph);
  // A point between two leaves resolves to the end of the earlier one. Asking for the far side of
  // the letter therefore finds the leaf that holds it, and one step back stays within the same
  // text node.
  const at = findDOMPoint(new TextPoint({ key, offset: offset + 1 }), editor.root);
  const rects = at && createRange(at.node, at.offset - 1, at.node, at.offset)?.getClientRects();
  const rect = [...(rects ?? [])].at(-1);
  if (!rect) throw new Error(`There is no letter ${offset}`);
  return rect;
}

/**
 * Settles before it reads anything, so that the selection and the caret both belong to the second
 * click. The result spreads the focus, which lets a test match on key and offset directly.
 */
async function click(editor: Editor, x: number, y: number) {
  // Two clicks at one place would select a word.
  await mouse.click({ x: x + 20, y });
  await mouse.click({ x, y });
  await settle();
  const { focus, isHanging } = editor.controller.value.selection;
  const caret = editor.caret()?.getBoundingClientRect();
  return { ...focus, isHanging, caret };
}

const wrapping = 'A line that is so long that the page has to wrap it at least once, or twice';

describe('a click', () => {
  it.each([
    ['a plain line', 'Hello world', 6],
    ['bold text', 'Hello *brave* world', 8],
    ['the second line', wrapping, 60],
    ['Hebrew', 'ניפגש ליד השער', 3],
    ['Hebrew within Latin text', 'The word ניפגש here', 11],
  ])('puts the caret beside the closer letter of %s', async (_, text, offset) => {
    const editor = await renderOstrand([text]);
    const { left, top, width, height } = measure(editor, offset);
    const isRightToLeft = text.includes('נ');
    const middle = top + height / 2;
    for (const isLeftHalf of [true, false]) {
      const found = await click(editor, left + width * (isLeftHalf ? 0.2 : 0.8), middle);
      // In Latin text the left half means the place before the letter, so offset 6 gives 6 on the
      // left and 7 on the right. In Hebrew the sides are swapped: offset 3 gives 4 on the left and
      // 3 on the right.
      expect(found).toMatchObject({ offset: isLeftHalf === isRightToLeft ? offset + 1 : offset });
      // The edge depends only on the half that was clicked, whichever way the text runs.
      const edge = isLeftHalf ? left : left + width;
      expect(Math.abs((found.caret?.left ?? 0) - edge)).toBeLessThan(1.5);
    }
  });

  it('beside a line means its end, and below the text its last line', async () => {
    const editor = await renderOstrand(['Short', 'Last'], {
      style: { width: 300, padding: 20 },
    });
    const { top, height } = measure(editor, 0);
    const { left, right, bottom } = editor.root.getBoundingClientRect();
    const middle = top + height / 2;
    expect(await click(editor, right - 5, middle)).toMatchObject({ offset: 5 });
    expect(await click(editor, left + 5, middle)).toMatchObject({ offset: 0 });
    // The key is compared too, since the offset alone would not tell which paragraph was found.
    const last = { key: getText(editor, 1).key, offset: 4 };
    expect(await click(editor, right - 5, bottom - 5)).toMatchObject(last);
  });

  it('at the start of a wrapped line shows the caret there', async () => {
    const editor = await renderOstrand([wrapping]);
    const first = measure(editor, 0);
    // The first letter whose box lies lower than that of letter 0 begins the second line.
    const start = [...wrapping].findIndex((_, index) => measure(editor, index).top > first.top);
    const { left, top, height } = measure(editor, start);
    const below = await click(editor, left + 1, top + height / 2);
    // The end of the first line and the start of the second share this offset. Only `isHanging`
    // tells them apart, and the caret's top shows that the right line was chosen.
    expect(below).toMatchObject({ offset: start, isHanging: true });
    expect(below.caret?.top).toBeCloseTo(top, 0);
    const above = await click(editor, editor.root.getBoundingClientRect().right - 1, first.top + 5);
    expect(above).toMatchObject({ offset: start, isHanging: false });
    expect(above.caret?.top).toBeCloseTo(first.top, 0);
  });

  it('finds empty lines between and behind line breaks', async () => {
    const editor = await renderOstrand(['ab']);
    await editor.placeCaret(0, 2);
    await press('{Shift>}{Enter}{Enter}{/Shift}cd{Shift>}{Enter}{/Shift}');
    const { left, top } = editor.root.getBoundingClientRect();
    // The text is now "ab", two line feeds, "cd" and one line feed, 7 characters in all. Its four
    // lines end at the offsets 2, 3, 6 and 7; the second and the last line are empty.
    const places = [
      [0, 2],
      [1, 3],
      [2, 6],
      [3, 7],
    ] as const;
    for (const [line, offset] of places) {
      const found = await click(editor, left + 100, top + 20 * line + 10);
      expect(found).toMatchObject({ offset });
      // A precision of -0.5 allows a difference of about 1.58 pixels, which is half of 10 to the
      // power of 0.5.
      expect(found.caret?.top).toBeCloseTo(top + 20 * line, -0.5);
    }
    expect(editor.root.getBoundingClientRect().height).toBe(80);
  });

  it('beside a mention puts the caret there; on it, selects it', async () => {
    const editor = await renderOstrand(withMention('Ask ', 'Ada Brennan', ' now'));
    const mention = editor.root.querySelector('[data-ostrand-void]');
    const { right, top, height } = mention?.getBoundingClientRect() ?? new DOMRect();
    const paragraph = editor.controller.value.document.getChild(0);
    const behind = await click(editor, right + 1, top + height / 2);
    // One pixel behind the mention is already the start of the text that follows it, not the end
    // of the text within.
    expect(behind).toMatchObject({ key: paragraph?.getLastText()?.key, offset: 0 });
    const on = await click(editor, right - 20, top + height / 2);
    expect(editor.controller.value.document.getParent(on.key)).toMatchObject({ type: 'mention' });
  });
});
