/*
 * Tests typing from the key press to the value that the host receives. Most checks compare up to
 * three places: the paragraphs in the page, the controller's document and the last value reported
 * through onChange. These may differ for a while, during a composition or while changes are held
 * back, and the tests pin down when they must agree again. Where the host hears later than the
 * page shows, the test polls instead of reading once.
 */
import { expect, it } from 'vitest';
import { userEvent } from 'vitest/browser';
import { mouse, pointIn } from '../../../../tests/support/browser/device.ts';
import {
  createHistoryPlugin,
  createHots,
  createPendingQueue,
  createVirtualizeManager,
} from '../engine/index.ts';
import {
  createValue,
  inputMethod,
  press,
  renderOstrand,
  settle,
  withMention,
} from './testing/renderOstrand.tsx';

it('types, deletes and breaks lines; the host has exactly the text that is shown', async () => {
  const { placeCaret, reported, shown } = await renderOstrand(['Hello', 'World']);
  await placeCaret(0, 5);
  await press(' there{Backspace}{Enter}new');
  await inputMethod.commit('👍🏽');
  expect(reported()).toEqual(['Hello ther', 'new👍🏽', 'World']);
  // One Backspace removes the emoji as a whole, although it consists of two code points: the thumb
  // and its skin tone.
  await press('{Backspace}');
  expect(shown()).toEqual(['Hello ther', 'new', 'World']);
  expect(reported()).toEqual(shown());
  // Delete at the end of 'new' pulls up the next paragraph to give 'newWorld' with the caret at 3.
  // Two steps left lead to 1, and deleting the word before the caret takes just the 'n'.
  await press('{Delete}{ArrowLeft}{ArrowLeft}{Control>}{Backspace}{/Control}');
  expect(reported()).toEqual(['Hello ther', 'ewWorld']);
});

it('shows what an input method composes, and takes over what it commits', async () => {
  const { placeCaret, reported, shown, controller, caret } = await renderOstrand(['a*b*']);
  await placeCaret(0, 1);
  await inputMethod.compose('に');
  const left = caret()?.getBoundingClientRect().left ?? 0;
  await inputMethod.compose('にほん');
  expect(shown()).toEqual(['aにほんb']);
  expect(caret()?.getBoundingClientRect().left).toBeGreaterThan(left);
  // While composing, the page is ahead of the document: the composed letters are shown between 'a'
  // and the bold 'b', but the document changes only with the commit.
  expect(controller.value.document.text).toBe('ab');
  await inputMethod.commit('日本');
  await press('x');
  expect(shown()).toEqual(['a日本xb']);
  expect(reported()).toEqual(shown());
});

it('ends a composition where the user clicks elsewhere', async () => {
  const { placeCaret, reported, root } = await renderOstrand(['ab', 'cd']);
  await placeCaret(0, 1);
  await inputMethod.compose('に');
  // The click lands near the right end of the second paragraph, so the x goes behind 'cd'. What
  // was composed stays in the first paragraph.
  await mouse.click(pointIn(root.querySelectorAll('[data-ostrand-leaf]')[1], 0.95));
  await press('x');
  expect(reported()).toEqual(['aにb', 'cdx']);
});

it('changes nothing in a reader', async () => {
  const { controller, placeCaret, shown, caret, changes } = await renderOstrand(['Read me'], {
    readOnly: true,
  });
  await placeCaret(0, 4);
  await press('x{Backspace}{Enter}');
  await inputMethod.compose('に');
  await inputMethod.commit('日');
  await userEvent.paste();
  // Hands an input event straight to the controller, past the page, so the reader must refuse it
  // there as well.
  controller.run('onOstrandInput', { detail: { type: 'insertText', data: 'x' } });
  await settle();
  expect(shown()).toEqual(['Read me']);
  expect(caret()).toBeNull();
  // Placing the caret may report changes of its own, so the test looks for inserted text among the
  // operations and not for an empty list.
  expect(changes.flatMap(({ operations }) => operations.map(({ type }) => type))).not.toContain(
    'insert_text',
  );
});

it('selects a mention before it deletes it', async () => {
  const { placeCaret, reported, root } = await renderOstrand(withMention('Ask ', 'Ada', ' now'));
  await placeCaret(0, 4);
  await press('{Delete}');
  expect(root.textContent).toContain('Ada');
  await press('{Delete}');
  expect(root.textContent).not.toContain('Ada');
  // Two spaces remain, one from each side of the mention.
  expect(reported()).toEqual(['Ask  now']);
});

it('follows a value from outside, and forgets how to undo the old one', async () => {
  const editor = await renderOstrand(['old'], { plugins: [createHistoryPlugin()] });
  const { changes, placeCaret, reported, setValue, shown } = editor;
  await placeCaret(0, 3);
  await press('er');
  // The value after 'older', kept so that it can be handed back once the '!' is in.
  const early = changes.at(-1)?.value;
  await press('!');
  // The host's answer may be late; what was typed since stays.
  if (early) setValue(early);
  await settle();
  expect(shown()).toEqual(['older!']);
  setValue(createValue(['new']));
  await settle();
  expect(shown()).toEqual(['new']);
  // Undo must not bring back anything of 'older!' after the value was replaced. The x shows that
  // the editor still takes input, with the caret at the start of the new text.
  await press('{Control>}z{/Control}x');
  expect(reported()).toEqual(['xnew']);
});

it('hands over the last letters when it closes', async () => {
  const { controller, placeCaret, reported, unmount } = await renderOstrand(['a'], {
    isPendingEnable: createPendingQueue,
  });
  await placeCaret(0, 1);
  await press('bc');
  // From here on, only closing can hand them over.
  controller.debouncedFlush.cancel();
  await unmount();
  expect(reported()).toEqual(['abc']);
  // The controller is checked for destruction a frame after closing, whereas the letters must have
  // been handed over by the time unmount resolves.
  await settle();
  expect(controller.isDestroyed).toBe(true);
});

it('renders only the block in which something is typed while typing is held', async () => {
  const { placeCaret, shown, reported } = await renderOstrand(['one', 'two'], {
    enableHots: createHots,
    plugins: [createHistoryPlugin()],
  });
  await placeCaret(1, 3);
  await press('xyz');
  expect(shown()).toEqual(['one', 'twoxyz']);
  // A single undo takes back all three letters, and the redo returns them together.
  await press('{Control>}z{/Control}');
  expect(shown()).toEqual(['one', 'two']);
  await press('{Control>}y{/Control}');
  expect(shown()).toEqual(['one', 'twoxyz']);
  // The page shows the letters at once, but the host may get them later, so this waits for the
  // report.
  await expect.poll(reported).toEqual(['one', 'twoxyz']);
  await press('{Enter}new');
  expect(shown()).toEqual(['one', 'twoxyz', 'new']);
  await inputMethod.compose('に');
  expect(shown()).toEqual(['one', 'twoxyz', 'newに']);
  await inputMethod.commit('日');
  expect(shown()).toEqual(['one', 'twoxyz', 'new日']);
  await expect.poll(reported).toEqual(shown());
});

it('is one stop of the Tab key, at its own place in the page', async () => {
  const { root } = await renderOstrand(['text']);
  const [before, after] = [document.createElement('button'), document.createElement('button')];
  root.before(before);
  root.after(after);
  before.focus();
  // Tab moves the focus into the editor, and the x arrives at the start of its text. The next Tab
  // must leave for the button behind instead of typing a tab.
  await press('{Tab}x');
  expect(root.textContent).toContain('xtext');
  await press('{Tab}');
  expect(document.activeElement).toBe(after);
  await press('{Shift>}{Tab}{/Shift}');
  // The element that takes the focus and the keys is a textarea, not the content root.
  expect(document.activeElement?.tagName).toBe('TEXTAREA');
  await press('{Shift>}{Tab}{/Shift}');
  expect(document.activeElement).toBe(before);
});

it('keeps only what is near the visible part of a long document in the page', async () => {
  const lines = Array.from({ length: 3000 }, (_, index) => `Line ${index}`);
  const scroller = document.createElement('div');
  scroller.style.cssText = 'height: 300px; overflow: auto';
  document.body.append(scroller);
  const { root, shown, placeCaret, reported } = await renderOstrand(lines, {
    enableVirtualize: createVirtualizeManager,
    container: scroller,
  });
  expect(shown().length).toBeLessThan(100);
  scroller.scrollTop = scroller.scrollHeight;
  // The lines at the end are rendered some time after the scrolling, so the last one is polled
  // for.
  await expect.poll(() => shown().at(-1)).toBe('Line 2999');
  expect(shown().length).toBeLessThan(100);
  await placeCaret(2998, 0);
  await press('x');
  expect(reported()[2998]).toBe('xLine 2998');
  expect(root.textContent).toContain('xLine 2998');
  scroller.remove();
});
