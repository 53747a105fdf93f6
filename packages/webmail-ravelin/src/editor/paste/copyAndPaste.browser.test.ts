/*
 * Drives copy, cut and paste with real key presses, so that what is pasted is what the editor put
 * on the clipboard itself. Pasting may finish after the key press, which is why the expected
 * markup is waited for. In the markup `^` and `|` enclose the selection, and `|` alone is the
 * caret.
 */
import { haveClipboardAlone } from 'corvane-component/testing';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { createTestEditor } from '../testing/createTestEditor.ts';

haveClipboardAlone();

test.each([
  ['<div>a ^<b>two</b> three|</div><div><br></div>', '<b>two</b> three|<br>'],
  ['<div>^a</div><div style="color: red">b|</div><div><br></div>', 'a'],
])('what is copied here brings no more styles along than it had: %s', async (html, last) => {
  const { editor, getMarked } = createTestEditor(html);
  await userEvent.keyboard('{Control>}c{/Control}');
  const line = editor.getBody().lastElementChild as HTMLElement;
  editor.selection.getRange().setStartAtFirst(line).collapse(true).select();
  await userEvent.keyboard('{Control>}v{/Control}');
  await vi.waitFor(() => expect(getMarked()).toContain(`<div>${last}</div>`));
  expect(getMarked()).not.toMatch(/font|white-space|newline/);
});

test('whole lines stay lines when they are moved and repeated', async () => {
  const lines = '<div>one</div><div>^two</div><div>|three</div>';
  const { editor, getMarked } = createTestEditor(lines);
  const pasteAt = async (place: Node | null | undefined, offset: number, expected: string) => {
    if (place) editor.selection.getRange().setStart(place, offset).collapse(true).select();
    await userEvent.keyboard('{Control>}v{/Control}');
    await vi.waitFor(() => expect(getMarked()).toBe(expected));
  };
  await userEvent.keyboard('{Control>}x{/Control}');
  // Read after the cut, when `two` is gone and two lines are left.
  const [one, three] = editor.getBody().children;
  await pasteAt(one?.firstChild, 0, '<div>two</div><div>|one</div><div>three</div>');
  const repeated = '<div>two</div><div>two</div><div>|one</div><div>three</div>';
  await pasteAt(null, 0, repeated);
  // Inside a word the line can't stay whole: `two` goes between `t` and `hree`, with the caret
  // behind it.
  await pasteAt(three?.firstChild, 1, repeated.replace('|', '').replace('three', 'ttwo|hree'));
});
