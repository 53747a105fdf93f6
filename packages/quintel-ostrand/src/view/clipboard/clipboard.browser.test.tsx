/*
 * Tests copy, cut and paste with real clipboard events in a browser. The tests that need an editor
 * render one, select with keys, run a clipboard command and compare the lines that are left. What
 * a copy has written is read back by pasting into a plain editable field, which keeps the editor's
 * own paste code out of the check. The last test needs no editor: it encodes, damages and decodes
 * the data directly.
 */
import { haveClipboardAlone } from 'corvane-component/testing';
import { expect, it, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { createHistoryPlugin, type Plugin } from '../../engine/index.ts';
import { Block, Document, Text } from '../../model/index.ts';
import { create, Parser } from '../../model/serializers/index.ts';
import { ACTION_COPY, ACTION_CUT, createContextMenuPlugin } from '../contextMenu/index.ts';
import { createMobilePlugin } from '../mobile/createMobilePlugin.tsx';
import { updateMobileState } from '../mobile/mobileState.ts';
import { press, renderOstrand, settle, withMention } from '../testing/renderOstrand.tsx';
import { getEventTransfer } from './eventTransfer.ts';
import { decodeFragment, encodeFragment } from './fragments.ts';
import { createHtmlClipboardPlugin } from './htmlClipboardPlugin.ts';
import { readClipboardDataFromHtml, writeDataTransferToHtml } from './privateItems.ts';
import { CustomDataTransfer, MIME_TYPES, OstrandDataTransfer } from './transfer.ts';

haveClipboardAlone();

const selectAll = '{Control>}a{/Control}';

/** Pastes into an ordinary field. */
async function pasteElsewhere() {
  // The field has to be in the page and focused, because a paste goes to the focused element.
  const field = document.createElement('div');
  field.contentEditable = 'true';
  document.body.append(field);
  field.focus();
  await userEvent.paste();
  // biome-ignore lint/performance/useDomNodeTextContent: with its line breaks.
  const { innerText } = field;
  // The text was read before this removal, since innerText has the line breaks of the layout only
  // while the element is rendered.
  field.remove();
  // Browsers may paste spaces as non-breaking ones; with ordinary ones, the expected strings can
  // be compared directly.
  return innerText.replaceAll('\u00a0', ' ');
}

it('copies into another editor and into an ordinary field without losing a letter', async () => {
  // The asterisks make "a<b" bold and are not part of the shown text. The signs <, > and & would
  // get lost or altered if the HTML were written without escaping.
  const text = ['if *a<b* then c>d', 'second & last'];
  const shown = ['if a<b then c>d', 'second & last'];
  const source = await renderOstrand(text);
  const target = await renderOstrand(['']);
  await source.placeCaret(0, 0);
  await press(selectAll);
  await userEvent.copy();
  expect(source.shown()).toEqual(shown);
  expect(await pasteElsewhere()).toBe(shown.join('\n'));
  await target.placeCaret(0, 0);
  await userEvent.paste();
  await settle();
  expect(target.shown()).toEqual(shown);
  expect(target.root.querySelector('b')?.textContent).toBe('a<b');
});

it('leaves the clipboard alone when nothing is selected, or copying is forbidden', async () => {
  const editor = await renderOstrand(['kept', 'other']);
  await editor.placeCaret(0, 0);
  await press('{Shift>}{End}{/Shift}');
  await userEvent.copy();
  // The arrow key collapses the selection, so the next copy and cut have nothing to take, and
  // "kept" from the first copy has to be still on the clipboard.
  await press('{ArrowRight}');
  await userEvent.copy();
  await userEvent.cut();
  expect(editor.shown()).toEqual(['kept', 'other']);
  expect(await pasteElsewhere()).toBe('kept');
  vi.spyOn(console, 'warn').mockImplementation(() => undefined);
  // This cut is stopped in onOstrandCut, before the other plug-ins run, so it neither writes nor
  // deletes.
  const closed = await renderOstrand(['secret'], { canCopy: false });
  await closed.placeCaret(0, 0);
  await press(selectAll);
  await userEvent.cut();
  expect(closed.shown()).toEqual(['secret']);
  expect(await pasteElsewhere()).not.toContain('secret');
});

it('cuts, undoes the cut, and changes nothing in a reader', async () => {
  const editor = await renderOstrand(['Hello world'], { plugins: [createHistoryPlugin()] });
  // Offset 5 is right after "Hello", so the selection up to the end is " world".
  await editor.placeCaret(0, 5);
  await press('{Shift>}{End}{/Shift}');
  await userEvent.cut();
  await settle();
  expect(editor.reported()).toEqual(['Hello']);
  await press('{Control>}z{/Control}');
  expect(editor.shown()).toEqual(['Hello world']);
  const reader = await renderOstrand(['Read me'], { readOnly: true });
  await reader.placeCaret(0, 0);
  await press(selectAll);
  await userEvent.paste();
  // A cut in a reader still copies: the text is written, and the callback of onOstrandCut returns
  // before it deletes. That is why "Read me" can be pasted below.
  await userEvent.cut();
  await settle();
  expect(reader.shown()).toEqual(['Read me']);
  expect(await pasteElsewhere()).toBe('Read me');
});

it('cuts a mention that the caret has selected, and pastes it elsewhere', async () => {
  const editor = await renderOstrand(withMention('Ask ', 'Ada', ' now'));
  // "Ask " has four letters, so the caret stands right before the mention, and the first Delete
  // selects the mention instead of removing it.
  await editor.placeCaret(0, 4);
  await press('{Delete}');
  await userEvent.cut();
  await settle();
  expect(editor.root.textContent).not.toContain('Ada');
  // Two spaces are left, one from each side of the mention.
  expect(editor.reported()).toEqual(['Ask  now']);
  await press('{End}');
  await userEvent.paste();
  await settle();
  expect(editor.root.textContent).toContain(' nowAda');
});

it('deselects a copied text only if a finger has selected it', async () => {
  const { controller, placeCaret } = await renderOstrand(['Hello'], {
    plugins: [createMobilePlugin()],
  });
  for (const isTouched of [false, true]) {
    await placeCaret(0, 0);
    await press(selectAll);
    // With a touch, the callback of onOstrandCopy runs moveToEnd, which collapses the selection;
    // without one, the selection stays expanded.
    updateMobileState(controller, { isTouched });
    await userEvent.copy();
    expect(controller.value.selection.isExpanded).toBe(!isTouched);
  }
});

it('deletes nothing when the copy fails, and tells the plug-ins', async () => {
  const actions: string[] = [];
  const plugin: Plugin = {
    onOstrandCut: (event, _, next) => {
      // This runs within next() of the first plug-in, so the damaged picture is among the data by
      // the time they are written. A picture takes the way through writeFile, which can fail after
      // the event.
      event.clipboardData?.setData('image/png', 'data:image/png,damaged');
      return next();
    },
    onAction: (action, _, next) => {
      actions.push(action.type);
      return next();
    },
  };
  const editor = await renderOstrand(['Hello'], { plugins: [plugin] });
  await editor.placeCaret(0, 0);
  await press(selectAll);
  await userEvent.cut();
  // The failure comes from a promise, so it has to be waited for.
  await vi.waitFor(() => expect(actions).toContain('clipboard:cutFail'));
  expect(editor.shown()).toEqual(['Hello']);
});

it('pastes plain lines of any system, and very many of them', async () => {
  const copyText = async (text: string) => {
    // Listening on the window in the capture phase, this comes before the editor's own handler and
    // stops the event, so the clipboard gets exactly the given text.
    const write = (event: ClipboardEvent) => {
      event.preventDefault();
      event.stopImmediatePropagation();
      event.clipboardData?.setData('text/plain', text);
    };
    window.addEventListener('copy', write, { capture: true, once: true });
    await userEvent.copy();
  };
  const editor = await renderOstrand(['']);
  await editor.placeCaret(0, 0);
  // Windows line ends: the empty line between the two pairs has to remain a block of its own.
  await copyText('a\r\n\r\nb');
  await userEvent.paste();
  await settle();
  expect(editor.shown()).toEqual(['a', '', 'b']);
  await copyText(Array.from({ length: 5000 }, (_, index) => `line ${index}`).join('\n'));
  await userEvent.paste();
  // There were 3 blocks. The first of the 5000 lines joins the block with the caret and the others
  // add 4999, which makes 5002.
  expect(editor.controller.value.document.nodes).toHaveLength(5002);
});

it('with a serializer, copies formats and pastes the structure of HTML', async () => {
  const serializer = create([], {}, new Parser());
  const plugins = [createHtmlClipboardPlugin()];
  const editor = await renderOstrand(['One', 'two'], { serializer, plugins });
  await editor.placeCaret(0, 0);
  await press(selectAll);
  await userEvent.copy();
  // The kind of white space between the two lines is left open, as it depends on the HTML that the
  // serializer writes.
  expect(await pasteElsewhere()).toMatch(/^One\s+two$/);
  const write = (event: ClipboardEvent) => {
    event.preventDefault();
    event.stopImmediatePropagation();
    // The title must not turn up in the text. The first paragraph joins "two" at the caret, and
    // the second becomes a new block without its italics in the shown text.
    event.clipboardData?.setData('text/html', '<title>no</title><p>three</p><p>four <i>f</i></p>');
  };
  window.addEventListener('copy', write, { capture: true, once: true });
  await userEvent.copy();
  await editor.placeCaret(1, 3);
  await userEvent.paste();
  await settle();
  expect(editor.shown()).toEqual(['One', 'twothree', 'four f']);
});

it('runs the commands of its menu', async () => {
  const mine: Plugin = {
    // Adds an entry behind those of the other plug-ins, which may return none.
    contextMenu: (_, next) => [...(next() ?? []), { name: 'Mine', key: 'mine' }],
  };
  const plugins = [createContextMenuPlugin(), mine];
  const editor = await renderOstrand(['Hello world'], { plugins });
  const { controller } = editor;
  // Disabled entries are put in parentheses, so that one comparison checks order and state
  // together.
  const getEntries = () =>
    controller.run('contextMenu')?.map(({ key, options }) => (options?.disable ? `(${key})` : key));
  await editor.placeCaret(0, 0);
  const atCaret = ['(copy)', '(cut)', 'paste', '(delete)', 'select', 'select-all', 'mine'];
  expect(getEntries()).toEqual(atCaret);
  controller.run('onAction', { type: 'contextMenu:select', payload: {} });
  await settle();
  // Now that a word is selected, copy, cut and delete are enabled, and the two entries for
  // selecting are gone.
  expect(getEntries()).toEqual(['copy', 'cut', 'paste', 'delete', 'mine']);
  const run = (type: string) => () => controller.run('onAction', { type, payload: {} });
  for (const [type, left] of [
    [ACTION_COPY, 'Hello world'],
    [ACTION_CUT, ' world'],
  ] as const) {
    // The page may copy only in answer to the user.
    window.addEventListener('keydown', run(type), { once: true });
    // The key only serves to raise a keydown event, during which the listener runs the command.
    await press('{F8}');
    expect(editor.shown()).toEqual([left]);
  }
  expect(await pasteElsewhere()).toBe('Hello');
});

it('carries its own data in HTML, and goes on with other data when they are damaged', () => {
  const fragment = Document.create({
    nodes: [
      Block.create({ data: { link: 'javascript:alert(1)' }, nodes: [Text.create('Data: "b"')] }),
    ],
  });
  const encoded = encodeFragment(fragment);
  // Without white space and double quotes, the code can stand in an HTML attribute as it is.
  expect(encoded).not.toMatch(/[\s"]/);
  const decoded = decodeFragment(encoded);
  expect(decoded.text).toBe('Data: "b"');
  // Decoding empties a link that would run a script, while the text of the block is kept.
  expect(decoded.getChild(0)).toMatchObject({ data: { link: '' } });
  const html = '<article data-clipboard-ostrand="x"><p>a</p></article>';
  const items = [
    ['a/b/c', '1'],
    ['empty', ''],
  ] as const;
  const written = writeDataTransferToHtml(html, items);
  // The empty item is left out, and a type with two slashes comes back whole.
  expect(readClipboardDataFromHtml(written)).toEqual([['a/b/c', '1']]);
  // Items are not read when other content stands before the element that carries them.
  expect(readClipboardDataFromHtml(`<p>quoted</p>${written}`)).toEqual([]);

  // The first value cannot be percent-decoded, and the last is valid JSON for a document whose one
  // node is empty. Each has to be passed over without an error.
  for (const damaged of ['%', '%7B%7D', encodeURIComponent('{"klass":"document","nodes":[{}]}')]) {
    const transfer = OstrandDataTransfer.create();
    transfer.setData(MIME_TYPES.FRAGMENT, damaged).setData(MIME_TYPES.TEXT, 'text');
    // The first attribute is empty, so the search has to go on to the second to find a fragment.
    transfer.setData(
      MIME_TYPES.HTML,
      `<p data-mail-fragment=""><p data-mail-fragment="${encoded}">`,
    );
    vi.spyOn(console, 'warn').mockImplementation(() => undefined);
    const found = getEventTransfer({ clipboardData: transfer }, { biz: 'mail' });
    expect(found).toMatchObject({ type: 'fragment', text: 'text' });
  }
  const transfer = new CustomDataTransfer();
  // As in a browser's own transfer, a file is listed under the type "Files".
  transfer.setData('image/png', new File(['x'], 'x.png'));
  expect(transfer).toMatchObject({ types: ['Files'], files: [{ name: 'x.png' }] });
});
