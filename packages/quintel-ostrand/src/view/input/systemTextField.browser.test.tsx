/*
 * Asks the browser, through its debugging protocol, what the system gets to know of the hidden
 * text area. One test compares the focused field's name, text and caret with the document after
 * several keys. The other opens the menu twice, without and with a selection, and then sends the
 * cut and paste commands that such a menu would.
 */
import { haveClipboardAlone } from 'corvane-component/testing';
import { expect, it } from 'vitest';
import { cdp } from 'vitest/browser';
import { mouse, pointIn } from '../../../../../tests/support/browser/device.ts';
import { press, renderOstrand, settle } from '../testing/renderOstrand.tsx';

haveClipboardAlone();

interface AccessibleNode {
  role?: { value: string };
  name?: { value: string };
  value?: { value: string };
  properties?: { name: string; value: { value: unknown } }[];
}

const session = () => cdp() as { send(method: string, params?: object): Promise<unknown> };

/** The text field with the focus, as the system tells it to screen readers. */
async function findFocusedField() {
  const { root } = (await session().send('DOM.getDocument', { depth: -1, pierce: true })) as {
    root: object;
  };
  // The ids are picked out of the serialized tree, which saves walking through nested documents.
  // The page under test may be in a frame, so each frame's accessibility tree is searched, after
  // the one that the browser takes without an id.
  const frameIds = [...JSON.stringify(root).matchAll(/"frameId":"(\w+)"/g)].map(([, id]) => id);
  for (const frameId of [undefined, ...frameIds]) {
    const { nodes } = (await session().send('Accessibility.getFullAXTree', { frameId })) as {
      nodes: AccessibleNode[];
    };
    const field = nodes.find(
      ({ role, properties }) =>
        role?.value === 'textbox' &&
        properties?.some(({ name, value }) => name === 'focused' && value.value === true),
    );
    if (field) return { name: field.name?.value, value: field.value?.value.replace(/\u200b/g, '') };
  }
  return undefined;
}

/**
 * Only what is before the caret, without the zero-width characters that the text area holds at
 * rest. "S" thus means a caret behind the first letter.
 */
const readCaret = () => {
  const { activeElement: area } = document;
  if (!(area instanceof HTMLTextAreaElement)) return undefined;
  return area.value.slice(0, area.selectionStart).replace(/\u200b/g, '');
};

it('tells screen readers its name, the text and the caret', async () => {
  const editor = await renderOstrand(['Hello brave world', 'Second']);
  await editor.placeCaret(0, 5);
  await press('!');
  const described = { name: 'Message', value: 'Hello! brave world' };
  await expect.poll(findFocusedField).toEqual(described);
  expect(readCaret()).toBe('Hello!');
  // Goes to the second paragraph and behind its "S", which the Backspace further down deletes:
  // "Second" becomes "xecond".
  await press('{ArrowDown}{Home}{ArrowRight}');
  expect((await findFocusedField())?.value).toBe('Second');
  expect(readCaret()).toBe('S');
  await press('{Backspace}x');
  expect(editor.reported()).toEqual(['Hello! brave world', 'xecond']);
});

it('gets the menu of a text field on a right click', async () => {
  const editor = await renderOstrand(['Hello brave world']);
  await editor.placeCaret(0, 0);
  const seen: unknown[] = [];
  // Notes for each menu whether it opened on an editable text area, and whether any text was
  // selected then.
  const note = ({ target }: Event) => {
    const isEditable = target instanceof Element && target.matches('textarea:read-write');
    seen.push([isEditable, getSelection()?.toString() !== '']);
  };
  window.addEventListener('contextmenu', note);
  const place = pointIn(editor.root, 0.02);
  await mouse.click(place, { button: 'right' });
  await settle();
  await press('{Control>}a{/Control}');
  await mouse.click(place, { button: 'right' });
  window.removeEventListener('contextmenu', note);
  expect(seen).toEqual([
    [true, false],
    [true, true],
  ]);
  await settle();
  // The desktop host runs the menu's commands this way.
  const run = async (command: string) => {
    await session().send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: [command] });
    await settle();
  };
  // Cutting needs the selection from Control+A to be still there after the menu. The "x" typed in
  // between shows that pasting inserts at the caret: "x" and then the old text.
  await run('cut');
  await expect.poll(editor.reported).toEqual(['']);
  await press('x');
  await run('paste');
  await expect.poll(editor.reported).toEqual(['xHello brave world']);
});
