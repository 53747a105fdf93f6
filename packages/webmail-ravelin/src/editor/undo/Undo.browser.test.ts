/*
 * Checks the history of edits at two levels. The first four tests type into a whole editor and run
 * its commands; the last two hand contents of megabytes straight to the manager. Because timeouts
 * are faked and nothing advances them, typing becomes a level only when a command, an undo or a
 * redo records it. In the marked texts, `|` is the caret, and `^` the other end of a selection.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { createTestEditor } from '../testing/createTestEditor.ts';
import { UndoManager } from './UndoManager.ts';

const undo = '{Control>}z{/Control}';
const redo = '{Control>}y{/Control}';

// On a busy machine, two keys can be so far apart that the typing is recorded between them.
beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }));
afterEach(() => void vi.useRealTimers());

test('undoes and redoes typing, also what is not recorded yet, with its caret', async () => {
  const { editor, getMarked } = createTestEditor('<p>one|</p>');
  await userEvent.keyboard(' two');
  // No step exists yet, but the waiting timer alone makes undo available: 0 instead of -1.
  expect(editor.queryCommandState('undo')).toBe(0);
  // Even an empty context makes the command record at once. Without one it would only restart the
  // timer, and both pieces of typing would become one level.
  editor.execCommand('addundo', {});
  await userEvent.keyboard('{Enter}three');
  const written = getMarked();
  // This first records the second paragraph, which is still waiting, and then steps back over it.
  await userEvent.keyboard(undo);
  expect(getMarked()).toBe('<p>one two|</p>');
  await userEvent.keyboard(undo);
  expect(getMarked()).toBe('<p>one|</p>');
  // The base has nothing before it, so a third undo leaves text and caret alone.
  await userEvent.keyboard(undo);
  expect(getMarked()).toBe('<p>one|</p>');
  // Two steps can be redone, and the third redo finds none. Each redo records first, too, but an
  // unchanged text adds no step and so keeps the remaining redo steps.
  await userEvent.keyboard(redo + redo + redo);
  expect(getMarked()).toBe(written);
  expect(written).toBe('<p>one two</p><p>three|</p>');
});

test('records every command by itself, after the typing before it', async () => {
  const { editor, getMarked } = createTestEditor('<p>one ^two|</p>');
  editor.commands.emphasise = {
    execCommand() {
      this.selection.getRange().applyInlineStyle('b').select(true);
    },
  };
  await userEvent.keyboard('2');
  // The selection changes while the `2` still waits. The level recorded before the command
  // therefore gets this selection as its address, which the first undo shows as `^one 2|`.
  editor.selection.createRange().selectNodeContents(editor.getBody()).shrinkBoundary().select(true);
  editor.execCommand('emphasise');
  expect(editor.getContent()).toBe('<p><b>one 2</b></p>');
  await userEvent.keyboard(undo);
  expect(getMarked()).toBe('<p>^one 2|</p>');
  await userEvent.keyboard(undo);
  expect(getMarked()).toBe('<p>one ^two|</p>');
});

test('goes back and forth over a loose line, which gets a block when it is restored', async () => {
  const { editor } = createTestEditor('<p>one|</p>');
  editor.execCommand('inserthtml', '<div>two</div><br><div>three</div>');
  await userEvent.keyboard('4');
  editor.execCommand('addundo', {});
  await userEvent.keyboard('{Enter}5');
  const written = editor.getBody().textContent;
  // Restoring the loose line changes how the text reads. Each further undo records first, and if
  // that reading counted as an edit, it would clear the redo steps needed below.
  await userEvent.keyboard(undo + undo + undo);
  expect(editor.getContent()).toBe('<p>one</p>');
  await userEvent.keyboard(redo + redo + redo);
  expect(editor.getBody().textContent).toBe(written);
});

test('treats a replaced insertion as one with the first', async () => {
  const { editor } = createTestEditor('<p>one|</p>');
  editor.execCommand('inserthtml', '<b>two</b>');
  editor.selection
    .createRange()
    .selectNode(editor.getBody().querySelector('b') as Node)
    .select();
  // Drops the step but leaves the text alone, so the history stands at `<p>one</p>` again. The
  // next recording then makes one step from there to `<p>onetwo</p>`.
  editor.execCommand('backundo');
  editor.execCommand('inserthtml', 'two', { cancelAddUndo: true });
  expect(editor.getContent()).toBe('<p>onetwo</p>');
  await userEvent.keyboard(undo);
  expect(editor.getContent()).toBe('<p>one</p>');
  await userEvent.keyboard(redo);
  expect(editor.getContent()).toBe('<p>onetwo</p>');
});

test('keeps only what changes from level to level, up to a limit', () => {
  const manager = new UndoManager();
  const picture = 'x'.repeat(3_000_000);
  const shown: string[] = [];
  manager.on('ChangeLevel', ({ type, level }) => {
    if (type !== 'add') shown.push(level.content.replace(picture, '-'));
  });
  const add = (content: string) => manager.addUndo({ content, address: { startAddress: [0] } });
  // Each step stores one inserted character, as the 3 million before it are equal. All three steps
  // stay far below the limit.
  for (const text of ['', 'a', 'ab', 'abc']) add(picture + text);
  while (manager.undo());
  expect(shown).toEqual(['-ab', '-a', '-']);

  manager.clear();
  shown.length = 0;
  // Both ends differ here, so a step stores the old and the new text in full, about 6 million
  // characters. Three steps fit into 20 million and a fourth does not, so the five steps shrink to
  // the newest three, and undo ends at level 3.
  for (const index of [1, 2, 3, 4, 5, 6]) add(index + picture + index);
  while (manager.undo());
  expect(shown).toEqual(['5-5', '4-4', '3-3']);
  manager.redo();
  expect(shown.at(-1)).toBe('4-4');
});

test('shares the embedded pictures of all levels', () => {
  const manager = new UndoManager();
  const pictures = [1, 2].map(
    (n) => `<img src="data:image/png;base64,${n}${'x'.repeat(2_000_000)}">`,
  );
  // The number stands on both sides of the pictures. If the URLs were part of the compared text, a
  // step would hold about 8 million characters, and the limit would leave two steps at most.
  const toContent = (n: number) => `<p>${n}</p>${pictures.join('')}<p>${n}</p>`;
  const shown: string[] = [];
  manager.on(
    'ChangeLevel',
    ({ type, level }) => void (type === 'undo' && shown.push(level.content)),
  );
  const contents = [1, 2, 3, 4, 5].map(toContent);
  // One picture less is a step of its own.
  contents.push('<p>5</p>', pictures.toReversed().join(''));
  for (const content of contents) manager.addUndo({ content, address: { startAddress: [0] } });
  while (manager.undo());
  // Undo never shows the newest level, so the last content is left out.
  const expected = contents.slice(0, -1).toReversed();
  expect(shown.map((content, n) => content === expected[n])).toEqual(expected.map(() => true));
});
