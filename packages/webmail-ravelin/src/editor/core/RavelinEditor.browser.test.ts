/*
 * Runs a whole editor in a real browser, where focus, selection and layout behave as they do for a
 * user. Each case builds its own editor with `createTestEditor`, acts on it through commands,
 * content calls or key presses, and then looks at events, HTML or the page's active element. A `|`
 * stands for the caret, both in the text given at the start and in what `getMarked` returns.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { BaseObject } from '../../class/BaseObject.ts';
import { createTestEditor } from '../testing/createTestEditor.ts';
import type { Editor, EditorPlugin } from '../types.ts';

const line = (content: string) => `<div style="margin: 0px;">${content}</div>`;

test('runs commands, and announces only the outermost one', () => {
  const { editor } = createTestEditor('text');
  const events: unknown[][] = [];
  for (const name of ['BeforeExecCommand', 'AfterExecCommand', 'ChangeContent'] as const) {
    editor.on(name, (data) => void events.push([name, data]));
  }
  editor.commands.inner = { execCommand: (_name, value) => value };
  editor.commands.outer = {
    execCommand(_name, value) {
      // The capital does no harm, since the editor looks commands up in lower case. `this` is the
      // editor, so the inner command starts while the outer one is still running.
      return this.execCommand('Inner', value);
    },
  };
  editor.commands.failing = {
    execCommand() {
      throw new Error('no');
    },
  };
  const onDone = vi.fn();
  editor.execCommand('Outer', 3).then(onDone);
  // No await is needed: a settled Deferred calls back at once. The 3 comes back from inner through
  // outer.
  expect(onDone).toHaveBeenCalledWith(3);
  expect(events).toEqual([
    ['BeforeExecCommand', 'outer'],
    ['AfterExecCommand', 'outer'],
    ['ChangeContent', { cmdName: 'outer' }],
  ]);

  vi.spyOn(console, 'warn').mockReturnValue();
  events.length = 0;
  // The error becomes a rejected Deferred, after `BeforeExecCommand` and without the two later
  // events. The three events of inner then prove that the failed command no longer counts as
  // running; otherwise inner would pass for a nested one and announce nothing.
  expect(editor.execCommand('failing').isRejected()).toBe(true);
  expect(editor.execCommand('inner').isResolved()).toBe(true);
  expect(events.map(([name]) => name)).toEqual([
    'BeforeExecCommand',
    'BeforeExecCommand',
    'AfterExecCommand',
    'ChangeContent',
  ]);
  expect(editor.queryCommandState('outer')).toBe(0);
  editor.setContentEditable(false);
  expect(editor.execCommand('inner').isRejected()).toBe(true);
});

// Empty input becomes a block to type in, and loose inline content gets a div around it. In the
// fourth row, text that merely reads like an editing class survives, while the zero-width space
// goes.
test.each([
  ['', line('<br>')],
  ['one <b>two</b>', line('one <b>two</b>')],
  ['<p>one</p>', '<p>one</p>'],
  ['<p>A class="e_editor_item_select" \u200b</p>', '<p>A class="e_editor_item_select" </p>'],
  [
    '<img src="x" onerror="parent.hasRun = 1"><script>parent.hasRun = 1</script>',
    line('<img src="x">'),
  ],
])('writes and reads %j', (html, expected) => {
  const { editor } = createTestEditor('before');
  editor.setContent(html);
  expect(editor.getContent()).toBe(expected);
});

test('leaves out its own marks, whatever text looks like them', () => {
  const { editor } = createTestEditor(
    '<table><tbody><tr><td class="a">x</td></tr></tbody></table>',
  );
  // The marks go straight into the DOM, past the sanitizing in `setContent`. The cell has to keep
  // its own class `a`, the `unwrap` mark leaves its text `two` behind, and the `remove` mark takes
  // its `x` along.
  editor.getBody().querySelector('td')?.classList.add('e_editor_item_select');
  editor
    .getBody()
    .insertAdjacentHTML(
      'beforeend',
      '<p>one<span class="zuv_bookmark"></span> <i data-editing-mark="unwrap">two</i><i data-editing-mark="remove">x</i></p>',
    );
  expect(editor.getContent()).toBe(
    '<table><tbody><tr><td class="a">x</td></tr></tbody></table><p>one two</p>',
  );
});

test('sets up its plug-ins one after another, and cleans up after them', async () => {
  const steps: string[] = [];
  const createPlugin = (name: string, work?: Promise<unknown>) =>
    class extends BaseObject implements EditorPlugin {
      preparePlugin() {
        steps.push(`prepare ${name}`);
      }
      initPlugin(editor: Editor) {
        steps.push(`init ${name} in ${editor.getBody().tagName}`);
        return work;
      }
      override dispose() {
        steps.push(`dispose ${name}`);
        super.dispose();
      }
    };
  const work = Promise.withResolvers<void>();
  const cfg_plugins = [createPlugin('a', work.promise), null, createPlugin('b')];
  const { editor } = createTestEditor('', { cfg_plugins });
  // Both are prepared before either is initialised, and b has to wait for the promise of a. The
  // null in the list is skipped.
  const initial = ['prepare a', 'prepare b', 'init a in BODY'];
  expect(steps).toEqual(initial);
  work.resolve();
  await editor.waitForEditorReady();
  editor.dispose();
  expect(steps).toEqual([...initial, 'init b in BODY', 'dispose a', 'dispose b']);
});

test('gives the caret back to the text before a command that needs it', async () => {
  const { editor, getMarked } = createTestEditor('<p>one |two</p>');
  const input = document.createElement('input');
  document.body.append(input);
  input.focus();
  // The selection in the frame outlives the move of the keyboard focus to the input, and `isFocus`
  // asks about the selection.
  expect(editor.isFocus()).toBe(true);
  const calls: string[] = [];
  const addCommand = (name: string) => {
    editor.commands[name] = { needFocus: 1, execCommand: () => void calls.push(name) };
  };
  addCommand('first');
  addCommand('second');
  editor.execCommand('first');
  editor.execCommand('second');
  await expect.poll(() => calls).toEqual(['first', 'second']);
  expect(document.activeElement).toBe(editor.getIframe());
  expect(getMarked()).toBe('<p>one |two</p>');
  await userEvent.keyboard('more ');
  expect(getMarked()).toBe('<p>one more |two</p>');
  input.remove();
});

test('announces a changed selection once, with one range for all listeners', async () => {
  const { editor } = createTestEditor('<p><b>one|</b></p>');
  const events = [new Event('first'), new Event('last')] as const;
  const seen: unknown[] = [];
  const announced = new Promise<void>((resolve) => {
    editor.on('ChangeNode', (event) => {
      const { selection } = editor;
      // A set keeps identical objects once, so a size of 1 means that both calls returned the same
      // range.
      const ranges = new Set([selection.getRange(), selection.getRange()]);
      seen.push(event, ranges.size);
      seen.push(selection.getStartElementPath().map(({ tagName }) => tagName));
      resolve();
    });
  });
  editor.nodeChanged(0, events[0]);
  editor.nodeChanged(0, events[1]);
  await announced;
  expect(seen).toEqual([events[1], 1, ['B', 'P', 'BODY']]);
});

test('takes no focus while it is hidden', () => {
  const { editor } = createTestEditor('<p>one|</p>');
  const iframe = editor.getIframe();
  iframe.blur();
  iframe.style.visibility = 'hidden';
  editor.focus();
  expect(document.activeElement).toBe(document.body);
  iframe.style.visibility = '';
  editor.focus();
  expect(document.activeElement).toBe(iframe);
});

test('is ready for typing when its frame gets the focus back', async () => {
  const { editor, getMarked } = createTestEditor('<p>one| two</p>');
  const button = document.createElement('button');
  document.body.append(button);
  onTestFinished(() => button.remove());
  button.focus();
  // Focuses the frame element, not the body inside it; the editor has to pass the focus on for the
  // key to arrive.
  editor.getIframe().focus();
  await userEvent.keyboard('!');
  expect(getMarked()).toBe('<p>one!| two</p>');
});

test('lays out a long text only in view, and selects all of it by keyboard', async () => {
  // Comes to 52,890 characters of text, 14 in each paragraph plus the digits of its number, which
  // is just above the 50,000 of `longTextLength`.
  const paragraphs = Array.from({ length: 3000 }, (_, n) => `<p>The <b>paragraph</b> ${n}</p>`);
  const { editor } = createTestEditor(paragraphs.join(''));
  const body = editor.getBody();
  const inView = { contentVisibilityAuto: true };
  // Skipped rendering shows in the descendants of the skipped element, so the question goes to the
  // bold text and not to its paragraph.
  const isLaidOut = () => body.children[2000]?.firstElementChild?.checkVisibility(inView);
  await expect.poll(isLaidOut).toBe(false);

  await userEvent.keyboard('{Control>}{End}{/Control}!');
  expect(body.lastElementChild?.textContent).toBe('The paragraph 2999!');
  await userEvent.keyboard('{Control>}{Home}{Shift>}{End}{/Shift}{/Control}{Delete}');
  expect(editor.isTextEmpty()).toBe(true);
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(body.querySelectorAll('p')).toHaveLength(3000);
});

test('in a long text, too, the next paragraph flows beside a floating picture', async () => {
  const picture = '<img width="100" height="200" style="float: left" src="data:,">';
  // 120 paragraphs of 500 characters and the two short ones make 60,006, enough for a long text as
  // long as there is no float.
  const paragraphs = `<p>one</p><p>two</p>${`<p>${'word '.repeat(100)}</p>`.repeat(120)}`;
  const { editor } = createTestEditor(paragraphs);
  editor.commands.addpicture = {
    execCommand: () =>
      editor.getBody().firstElementChild?.insertAdjacentHTML('afterbegin', picture),
  };
  async function expectTextBeside() {
    const [first, second] = editor.getBody().children;
    const image = first?.firstElementChild;
    await expect.poll(() => image?.checkVisibility({ contentVisibilityAuto: true })).toBe(true);
    const { bottom } = image?.getBoundingClientRect() ?? { bottom: 0 };
    // A paragraph that is laid out by itself would enclose the float and push the next one below
    // the picture.
    expect(second?.getBoundingClientRect().top).toBeLessThan(bottom);
  }
  editor.execCommand('addpicture');
  await expectTextBeside();
  // Takes the other path to the same result: `setContent` looks for floats itself, without a
  // command.
  editor.setContent(editor.getContent());
  await expectTextBeside();
});
