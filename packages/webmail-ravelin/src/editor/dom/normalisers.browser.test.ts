/*
 * Checks the functions that normalise spacing, lists, tables and font elements, and those that put
 * the caret at either end of the content. The tests write HTML straight into an editor's body,
 * call the functions on it and compare the resulting text, structure or inline styles. Some
 * expectations rest on layout, such as scroll heights and measured column widths, so they need a
 * browser that really lays out the page.
 */
import { expect, test } from 'vitest';
import { createTestEditor } from '../testing/createTestEditor.ts';
import { convertBlockSpacing } from './blockSpacing.ts';
import { setEndCursorNode, setStartCursorNode } from './caret.ts';
import { removeFontStyle, replaceFontToSpan } from './fontElements.ts';
import { processLists } from './lists.ts';
import { processColGroups, processTables, removeTableWrappers } from './tables.ts';

/**
 * The spacing test counts on the line height of 20 pixels set here; another height would give
 * other numbers of empty lines.
 */
function open(html: string) {
  const { editor } = createTestEditor('', { cfg_default_line_height: '20px' });
  const body = editor.getBody();
  body.innerHTML = html;
  return { editor, body };
}

test('space around paragraphs becomes empty lines, within reason', () => {
  const { editor, body } = open(
    '<p style="margin: 0 0 50px; padding-top: 15px">a</p><p style="margin: 999999px 0 0">b</p>',
  );
  // The 50 pixels below the first paragraph become two empty lines of 20 and leave a margin of 10.
  // The padding of 15 is less than a line and stays, and the margin of 999999 pixels adds no lines
  // of its own.
  convertBlockSpacing(body, editor);
  expect([...body.children].map(({ textContent }) => textContent)).toEqual(['a', '', '', 'b']);
  const { marginBottom, paddingTop } = (body.firstChild as HTMLElement).style;
  expect([marginBottom, paddingTop]).toEqual(['10px', '15px']);

  // Two margins of 30 pixels that meet are as high as one.
  body.innerHTML = '<p style="margin: 30px 0">a</p><p style="margin: 30px 0 0">b</p>';
  // Measured before the conversion, since the page must keep its height within 5 pixels. Adding up
  // the margins that meet would give 60 pixels between the paragraphs instead of 30, and so more
  // than one empty line.
  const height = body.scrollHeight;
  convertBlockSpacing(body, editor);
  expect([...body.children].map(({ textContent }) => textContent)).toEqual(['', 'a', '', 'b']);
  expect(Math.abs(body.scrollHeight - height)).toBeLessThan(5);
});

test.each([
  [
    'a stray item takes only its neighbours along',
    '<li>a</li>\n<li>b</li><p>rest</p><li>c</li>',
    'ul(li(a),li(b)),rest,ul(li(c))',
  ],
  ['loose content goes into an item', '<ul>x<b>y</b><li>a</li><p>b</p></ul>', 'ul(li(xy),li(ab))'],
  ['an empty list goes', '<ul></ul><ul> </ul>', 'ul()'],
])('lists are made whole: %s', (_, html, expected) => {
  const { editor, body } = open(html);
  processLists(body, editor);
  // Writes a list as a short text, with the items joined by commas as the template turns the array
  // into a string. An expected ul() thus means that one list is left, without an item.
  const describe = (element: Element): string =>
    /^(?:UL|LI)$/.test(element.tagName)
      ? `${element.tagName.toLowerCase()}(${element.querySelector('li') ? [...element.children].map(describe) : element.textContent?.trim()})`
      : (element.textContent ?? '');
  expect([...body.children].map(describe).join()).toBe(expected);
  for (const item of body.querySelectorAll('li'))
    expect(item.firstElementChild?.tagName).toBe('DIV');
});

test('tables scroll by themselves, and keep their widths without column groups', () => {
  const { body } = open(
    `<table style="width: 400px; table-layout: fixed; border-collapse: collapse"><colgroup><col width="100"><col></colgroup>
    <tr><th style="text-align: right; padding: 0">a</th><td style="padding: 0"><table><tr><td>b</td></tr></table></td></tr></table>`,
  );
  // The second column sets no width, so the cells are measured: 100 and 300 in a table of 400
  // pixels.
  processColGroups(body);
  processTables(body);
  const [table, inner] = [...body.querySelectorAll('table')];
  if (!table || !inner) throw new Error('no tables');
  // The direct path leaves out the cell of the inner table. It finds the former header cell
  // because that is a td by now.
  const cells = [...table.querySelectorAll(':scope > tbody > tr > td')];
  expect(table.getAttribute('width')).toBe('400');
  expect(cells.map((cell) => cell.getAttribute('width'))).toEqual(['100', '300']);
  expect((cells[0]?.firstChild as HTMLElement | undefined)?.style).toMatchObject({
    fontWeight: 'bold',
    textAlign: 'right',
  });
  expect(table.parentElement?.style.overflowX).toBe('auto');
  expect(inner.parentElement?.tagName).toBe('TD');
  // The table already has its wrapper on this second run and is skipped.
  processTables(body);
  removeTableWrappers(body);
  expect(table.parentElement).toBe(body);
});

test('font elements become spans', () => {
  const { body } = open(
    '<font color="red" face="Arial" size="5" style="color: blue">a</font><font size="+1"> </font><font></font>',
  );
  // The live collection is copied first, as replacing elements changes it. Inline blue wins over
  // the red attribute, and the empty third element gives no span.
  const spans = [...body.children].map((font) => replaceFontToSpan(font as HTMLElement));
  expect(spans[0]?.style).toMatchObject({ color: 'blue', fontFamily: 'Arial', fontSize: '24px' });
  expect(body.textContent).toBe('a ');
  expect(spans[2]).toBeUndefined();
  removeFontStyle(body, 'color font-size');
  expect(spans[0]?.style.cssText).toBe('font-family: Arial;');
});

test.each([
  ['<div><b>one</b>two</div>', '<div><b>|one</b>two</div>', '<div><b>one</b>two|</div>'],
  ['<div>one<br></div>', '<div>|one<br></div>', '<div>one|<br></div>'],
  ['<div><img></div>', '<div>|<img></div>', '<div><img>|</div>'],
])('puts the caret at both ends of %s', (html, atStart, atEnd) => {
  const { editor, body } = open(html);
  // Draws the caret as a bar in the HTML. Inserting the bar can split a text, so the pieces are
  // joined again before the next call.
  const show = () => {
    const { startContainer, startOffset } = editor.selection.getRange();
    const range = body.ownerDocument.createRange();
    range.setStart(startContainer, startOffset);
    const caret = document.createTextNode('|');
    range.insertNode(caret);
    const shown = body.innerHTML.replaceAll('\u200b', '');
    caret.remove();
    body.normalize();
    return shown;
  };
  setStartCursorNode(body, editor.selection.createRange());
  expect(show()).toBe(atStart);
  setEndCursorNode(body, editor.selection.createRange());
  expect(show()).toBe(atEnd);
});
