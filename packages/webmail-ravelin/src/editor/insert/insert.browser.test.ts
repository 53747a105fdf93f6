/*
 * Runs editor commands and a real key press on small pieces of HTML and compares the whole marked
 * result, so that each case checks content and caret together. The strings carry the selection:
 * `|` is the caret, and `^` is the other end when something is selected. `createTestEditor` reads
 * these marks and `getMarked` writes them back.
 */
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { createTestEditor } from '../testing/createTestEditor.ts';

// Each row holds a name, the marked text before, the inserted HTML and the marked text after. In
// the second row "ne" and "t" are selected across two paragraphs, so "x" replaces them and the
// rest of both lines joins to "ox|wo".
test.each([
  ['inline', '<p>one|</p>', '<b>two</b>', '<p>one<b>two</b>|</p>'],
  ['over a selection in two lines', '<p>o^ne</p><p>t|wo</p>', 'x', '<p>ox|wo</p>'],
  ['into an empty mail', '', '<p>one</p><p>two</p>', '<p>one</p><p>two|</p>'],
  ['blocks into a line', '<p>one|two</p>', '<div>x</div>', '<p>one</p><div>x|</div><p>two</p>'],
  [
    'lines that continue',
    '<p>one|two</p>',
    'a<div>x</div>b',
    '<p>onea</p><div>x</div><p>b|two</p>',
  ],
  ['inside bold text', '<p><b>one|two</b></p>', '<hr>', '<p><b>one</b></p><hr><p><b>|two</b></p>'],
  ['a rule at the end', '<p>one|</p>', '<hr>', '<p>one</p><hr><p>|<br></p>'],
  [
    'into a cell',
    '<table><tbody><tr><td>a|b</td></tr></tbody></table>',
    '<p>x</p>',
    '<table><tbody><tr><td>a<p>x|</p>b</td></tr></tbody></table>',
  ],
  [
    'over all cells of a table',
    '<table><tbody><tr><td>^one</td><td>two|</td></tr></tbody></table>',
    'x',
    '<table><tbody><tr><td>x|</td><td><br></td></tr></tbody></table>',
  ],
  [
    'into bold text of a cell',
    '<table><tbody><tr><td><b>a|</b></td></tr></tbody></table>',
    '<p>x</p>',
    '<table><tbody><tr><td><b>a</b><p>x|</p></td></tr></tbody></table>',
  ],
  [
    'items into a list',
    '<ul><li>a|b</li></ul>',
    '<ol><li>x</li><li>y</li></ol>',
    '<ul><li>a</li><li>x</li><li>y|</li><li>b</li></ul>',
  ],
  ['no code', '<p>|</p>', '<img src="x" onerror="alert(1)">', '<p><img src="x">|</p>'],
])('inserts %s', (_name, before, html, after) => {
  const { editor, getMarked } = createTestEditor(before);
  editor.execCommand('inserthtml', html);
  expect(getMarked()).toBe(after);
});

test('adds a line around a table, outside of what lets it scroll', () => {
  const table =
    '<div class="e_editor_table_wrap"><table><tbody><tr><td>a|</td></tr></tbody></table></div>';
  const { editor, getMarked } = createTestEditor(table);
  // The command gets the table, not its wrapper, so the expected lines prove that the wrapper is
  // found from inside.
  const element = editor.getBody().querySelector('table');
  editor.execCommand('insertparagraphbefore', element);
  const line = '<div style="margin: 0px;">|<br></div>';
  expect(getMarked()).toBe(line + table.replace('|', ''));
  // The caret moves on to the second line, so the first one is expected without its mark.
  editor.execCommand('insertparagraphafter', element);
  expect(getMarked()).toBe(line.replace('|', '') + table.replace('|', '') + line);
});

// The last column is how often `ClearContent` must fire: once when the deletion leaves nothing but
// an empty line, and not at all while text or a picture remains.
test.each([
  ['the last character', '<p>a|</p>', '<div style="margin: 0px;">|<br></div>', 1],
  ['a heading', '<p>one</p><h2>a|</h2><p>two</p>', '<p>one|</p><p>two</p>', 0],
  ['a picture, but not the last one', '<p>a|<img src="x"></p>', '<p>|<img src="x"></p>', 0],
])('tidies up after deleting %s', async (_name, before, after, clearCount) => {
  const { editor, getMarked } = createTestEditor(before);
  const onClear = vi.fn();
  editor.on('ClearContent', onClear);
  await userEvent.keyboard('{Backspace}');
  expect(getMarked()).toBe(after);
  expect(onClear).toHaveBeenCalledTimes(clearCount);
});
