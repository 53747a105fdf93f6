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
