/*
 * Runs the removeformat and selectall commands in a test editor. In the markup ^ and | enclose the
 * selection, and a lone | is the caret; getMarked writes the result in the same notation. The
 * table of cases compares content before and after, while the later tests cover the caret, an
 * empty body and a table.
 */
import { expect, test, vi } from 'vitest';
import { createTestEditor } from '../testing/createTestEditor.ts';

const red = 'color: red;';

// In the first case the bold element is split around the selection: b before it stays bold, c and
// d lose everything, and e keeps both bold and italic.
test.each([
  [
    'the elements in the selection',
    '<div>a <b>b^c <i>d|e</i></b></div>',
    '<div>a <b>b</b>^c d|<b><i>e</i></b></div>',
  ],
  [
    'the colour of a whole line',
    `<div style="${red} margin: 2px;" align="right">^ab|</div>`,
    '<div style="margin: 2px;">^ab|</div>',
  ],
  [
    'the colour of a part of a line',
    `<div style="${red}">a^b|</div>`,
    `<div><span style="${red}">a</span>^b|</div>`,
  ],
  [
    'the style of a link, but not the link',
    `<div>^<a href="http://a.test/" style="${red}">a</a>|</div>`,
    '<div>^<a href="http://a.test/">a</a>|</div>',
  ],
  [
    'no variable',
    '<div>^<span class="variable" contenteditable="false">a</span>|</div>',
    '<div>^<span class="variable" contenteditable="false">a</span>|</div>',
  ],
  [
    'no table and no picture',
    `<table width="90"><tbody><tr><td width="90" style="${red}">^<b>a</b><img width="5">|</td></tr></tbody></table>`,
    '<table width="90"><tbody><tr><td width="90">^a<img width="5">|</td></tr></tbody></table>',
  ],
])('clears %s', (_, html, expected) => {
  const { editor, getMarked } = createTestEditor(html);
  // No range is passed, so the marks in the result also show that the selection was set again.
  editor.execCommand('removeformat');
  expect(getMarked()).toBe(expected);
});

test('clears nothing at a caret', () => {
  const { editor, getMarked } = createTestEditor('<div><b>a|b</b></div>');
  const listener = vi.fn();
  editor.on('BeforeExecRemoveFormat', listener);
  editor.execCommand('removeformat');
  expect(getMarked()).toBe('<div><b>a|b</b></div>');
  expect(listener).not.toHaveBeenCalled();
});

test('selects everything, or the cells of the table around the caret', () => {
  const { editor, getMarked } = createTestEditor('<div>a|b</div><div>c</div>');
  const press = () => {
    const event = new KeyboardEvent('keydown', {
      key: 'a',
      code: 'KeyA',
      keyCode: 65,
      ctrlKey: true,
      bubbles: true,
      cancelable: true,
    });
    editor.getBody().dispatchEvent(event);
    // Dispatching is synchronous, so the handler has already run here.
    return event.defaultPrevented;
  };
  expect(press()).toBe(true);
  expect(editor.selection.getText()).toBe('abc');
  editor.setContent('');
  press();
  expect(getMarked().replace(/ style="[^"]*"/, '')).toBe('<div>|<br></div>');
  editor.setContent('<table><tbody><tr><td>a</td><td>b</td></tr></tbody></table><div>c</div>');
  const cell = editor.getBody().querySelector('td') as HTMLElement;
  // The caret goes into the first cell, so that the command finds the table.
  editor.selection.getRange().setStartAtFirst(cell).collapse(true).select();
  press();
  expect(editor.selection.getSelectedRanges()).toHaveLength(2);
});
