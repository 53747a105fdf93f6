/*
 * Checks what ranges do to real markup in a browser. In the HTML, `^` is the start of the
 * selection and `|` its end; a `|` alone is a caret. Each row of the table gives the markup before
 * and after one operation, and the range is selected so that `getMarked` can show it. Separate
 * tests cover addresses in a rebuilt body and the search for single elements.
 */
import { expect, test } from 'vitest';
import { createTestEditor } from '../testing/createTestEditor.ts';
import type { EditorRange } from '../types.ts';

/**
 * Gives each callback its parameter type, and with `as const` makes each row a tuple that fits the
 * test's four parameters.
 */
const change = (
  name: string,
  run: (range: EditorRange) => unknown,
  before: string,
  after: string,
) => [name, run, before, after] as const;

// In the last row, the start leaves the text and then the `b`, and the end steps out in front of
// the empty `i`, so only `two` stays covered.
test.each([
  change(
    'keeps a bookmark',
    (range) => range.moveToBookmark(range.createBookmark()),
    '<p>o^ne</p><p>t|wo</p>',
    '<p>o^ne</p><p>t|wo</p>',
  ),
  change(
    'keeps a bookmark in one text',
    (range) => range.moveToBookmark(range.createBookmark(true)),
    '<p>o^n|e</p>',
    '<p>o^n|e</p>',
  ),
  change(
    'keeps a caret',
    (range) => range.moveToBookmark(range.createBookmark(true)),
    '<p>on|e</p>',
    '<p>on|e</p>',
  ),
  change(
    'links a part of two lines',
    (range) => range.applyInlineStyle('a', { href: 'x' }),
    '<p>o^ne</p>\n<p><b>t</b>w|o</p>',
    '<p>o^<a href="x">ne</a></p>\n<p><a href="x"><b>t</b>w</a>|o</p>',
  ),
  change(
    'replaces the style inside',
    (range) => range.applyInlineStyle('span', { style: 'color: red;' }),
    '<p>^a<span style="color: blue;">b</span>c|</p>',
    '<p>^<span style="color: red;">abc</span>|</p>',
  ),
  change(
    'removes an element in part',
    (range) => range.removeInlineStyle('b'),
    '<p><b>o^n|e</b></p>',
    '<p><b>o</b>^n|<b>e</b></p>',
  ),
  change(
    'removes several elements',
    (range) => range.removeInlineStyle(['b', 'i']),
    '<p>^<b>one</b></p><p><i>t|wo</i></p>',
    '<p>^one</p><p>t|<i>wo</i></p>',
  ),
  change(
    'covers whole blocks',
    (range) => range.enlarge(true),
    '<p>o^ne</p><div>t|wo</div>',
    '^<p>one</p><div>two</div>|',
  ),
  change(
    'stays inside a cell',
    (range) => range.enlarge(true),
    '<table><tbody><tr><td>o^ne|</td></tr></tbody></table>',
    '<table><tbody><tr><td>^one|</td></tr></tbody></table>',
  ),
  change(
    'leaves what it only touches',
    (range) => range.adjustmentBoundary(),
    '<p><b>one^</b>two<i>|</i>x</p>',
    '<p><b>one</b>^two|<i></i>x</p>',
  ),
])('%s', (_name, run, before, after) => {
  const { editor, getMarked } = createTestEditor(before);
  const range = editor.selection.getRange();
  run(range);
  // `true` keeps `select` from adding filler text to an empty element, which would change the
  // markup.
  range.select(true);
  expect(getMarked()).toBe(after);
});

test('finds a place again in a rebuilt body', () => {
  const texts = ['<p>one</p><p>t^w<b>o|</b></p>', '<p>a|b</p>', '<p><br></p><p>a<br>|b</p>'];
  for (const html of texts) {
    const { editor, getMarked } = createTestEditor(html);
    const range = editor.selection.getRange();
    // Neither split texts nor the editor's own marks count.
    range.moveToBookmark(range.createBookmark());
    const text = editor.getBody().querySelector('p:last-child')?.firstChild as Text;
    // A zero-width character, a split and a wrapping mark change the nodes around the place,
    // though the visible text stays the same.
    text.before('\u200b');
    text.splitText(1);
    const mark = document.createElement('i');
    mark.dataset.editingMark = 'unwrap';
    text.before(mark);
    mark.append(text);
    const address = editor.selection.getRange().createAddress(false, true);
    // Replaces the nodes of the body, so a range kept from before would point at removed ones.
    editor.setContent(editor.getContent());
    editor.selection.createRange().moveToAddress(address).select(true);
    expect(getMarked()).toBe(html);
  }
});

test('tells which single element is selected', () => {
  const { editor } = createTestEditor('<p>one^<img src="data:,">|two</p>');
  expect(editor.selection.getRange().getClosedNode()?.tagName).toBe('IMG');
  editor.selection.createRange().selectNodeContents(editor.getBody()).select(true);
  const images: Node[] = [];
  // The walk meets texts and the paragraph as well; the second callback lets only the image
  // through.
  editor.selection.getRange().traversal(
    (node) => images.push(node),
    (node) => node.nodeName === 'IMG',
  );
  expect(images).toHaveLength(1);
});
