/*
 * Exercises the DOM helpers and the style text functions on live nodes, since they depend on
 * ranges, serialized inline styles and `isContentEditable`. Markup becomes an attached root
 * through `edit`, `get` picks elements from it, and the checks compare return values or the
 * resulting `innerHTML`. The document body is the mutable state that the tests share, so it is
 * emptied before each one. Within a test the order of calls matters, because many helpers change
 * the nodes in place.
 */
import { beforeEach, expect, test } from 'vitest';
import * as domHelper from './domHelper.ts';
import { convertFontWeight, formatCSSText, parseCSSText } from './styleText.ts';

beforeEach(() => document.body.replaceChildren());

const bookmark = '<span id="_zuv_bookmark_1" class="zuv_bookmark"></span>';

/** An editable root with this content. `|` in the markup stands for a filler character. */
function edit(html: string): HTMLElement {
  const root = document.createElement('div');
  root.className = 'e_editor_body';
  // `mergeChild` combines styles of inner spans only where they are editable, and `normalize`
  // leaves editable text alone, so both depend on this.
  root.contentEditable = 'true';
  root.innerHTML = html.replaceAll('|', domHelper.fillChar);
  document.body.append(root);
  return root;
}

function get(root: HTMLElement, selector: string): HTMLElement {
  const element = root.querySelector<HTMLElement>(selector);
  if (!element) throw new Error(`no ${selector}`);
  return element;
}

test('reads and writes style texts', () => {
  // The semicolons and colons inside the quotes must not end the declaration or split its name
  // from its value.
  const url = `url("data:image/png;base64,AA:BB;CC")`;
  // The vendor and `mso-` properties and the word without a colon are dropped, and 12pt becomes 12
  // × 96 / 72 = 16px.
  const style = `color: red; -webkit-hyphens: auto; mso-style: x; width: 12pt; background: ${url}; nonsense; margin : 0 auto`;
  const map = { color: 'red', width: '16px', background: url, margin: '0 auto' };
  expect(parseCSSText(style)).toEqual(map);
  expect(formatCSSText(map)).toBe(`color:red;width:16px;background:${url};margin:0 auto`);
  // A bracket inside quotes closes nothing, and a bracket left open takes the rest of the text
  // into the value.
  expect(parseCSSText('content: "a)b;c"; color: blue; src: url(a;b')).toEqual({
    content: '"a)b;c"',
    color: 'blue',
    src: 'url(a;b',
  });
  expect([parseCSSText(''), parseCSSText(null), formatCSSText(null)]).toEqual([{}, {}, '']);
  const weights = ['bold', 'bolder', '700', '1000', 600, '', 'normal'];
  expect(weights.map(convertFontWeight)).toEqual(['700', '700', '700', '700', '400', '400', '400']);
});

test('compares elements', () => {
  const root = edit(
    '<i style="color:red;width:1px"></i><i style="width: 1px; color: red"></i><i></i><b class="a"></b><b id="a"></b>',
  );
  const [first, reordered, plain, withClass, withId] = [...root.children] as [
    HTMLElement,
    HTMLElement,
    HTMLElement,
    HTMLElement,
    HTMLElement,
  ];
  expect(domHelper.isSameElement(first, reordered)).toBe(true);
  expect(domHelper.isSameStyle(first, plain)).toBe(false);
  expect(domHelper.isSameElement(withClass, withId)).toBe(false);
});

test('tells what is empty, and keeps blanks between words', () => {
  const root = edit(
    `<b>|</b><b> </b><b><i></i></b><b>${bookmark}</b><div> |<br></div><div>&nbsp;</div><div><img></div>`,
  );
  const { children } = root;
  expect([...children].map(domHelper.isEmptyInlineElement)).toEqual([1, 0, 1, 0, 0, 0, 0]);
  // The arrow function keeps the index that `map` passes from arriving as a second argument.
  expect([...children].map((child) => domHelper.isEmptyBlock(child))).toEqual([
    1, 1, 1, 1, 1, 0, 0,
  ]);
  // With `true`, a bookmark or a line break keeps its parent from being empty, although
  // `isEmptyBlock` accepts both.
  const isGone = [...children].map((child) => domHelper.isEmptyNode(child, true));
  expect(isGone).toEqual([true, false, true, false, false, false, false]);

  const words = edit('<b>Hello</b><i></i>\n<u>Li</u>');
  // The empty `i` goes, but the line break stays, as it separates two words.
  domHelper.clearEmptySibling(get(words, 'b'));
  expect(words.textContent).toBe('Hello\nLi');
  const lines = edit('|<i></i><b>Hello</b><i>|</i>\n');
  // Only the side behind is cleared here. The line break at the end separates nothing, so it goes
  // too.
  domHelper.clearEmptySibling(get(lines, 'b'), false, true);
  expect(lines.innerHTML).toBe(`${domHelper.fillChar}<i></i><b>Hello</b>`);
  domHelper.clearEmptySibling(get(lines, 'b'));
  expect(lines.innerHTML).toBe('<b>Hello</b>');
});

test('finds nodes', () => {
  const root = edit(`<div><ul><li>${bookmark}<b>one</b>two</li></ul></div>`);
  const text = get(root, 'b').firstChild as Text;
  expect(domHelper.findParentByTagName(text, ['ol', 'ul'])).toBe(get(root, 'ul'));
  expect(domHelper.findParent(text, ({ tagName }) => tagName === 'BODY')).toBeNull();
  expect(domHelper.findParent(root)).toBeNull();
  // The last DIV is the root itself: `findParents` includes the editor's body and stops there,
  // while `findParent` above returns null for it.
  const path = domHelper.findParents(text, true, null, true).map(({ tagName }) => tagName);
  expect(path).toEqual(['B', 'LI', 'UL', 'DIV', 'DIV']);
  expect(domHelper.findFirstDeepChild(root)).toBe(text);
  expect(domHelper.findLastDeepChild(root)?.nodeValue).toBe('two');
  expect(domHelper.getCommonAncestor(text, get(root, 'li').lastChild as Node)).toBe(
    get(root, 'li'),
  );
  // The string is a list of two tag names, not a descendant selector.
  expect(domHelper.filterNodeList(get(root, 'li').childNodes, 'i b')).toBe(get(root, 'b'));
  expect(domHelper.getNextDomNode(text)?.nodeValue).toBe('two');
  // The text is the last node in `b`, which is no block, so the search may not leave it.
  expect(domHelper.getNextDomNode(text, false, null, domHelper.isBlockElm)).toBeNull();
  // The text becomes "o" and "ne", and `normalize` must not rejoin them in editable content. The
  // `i` therefore has index 2, or 1 when adjacent texts count as one.
  domHelper.split(text, 1);
  get(root, 'b').append(document.createElement('i'));
  domHelper.normalize(get(root, 'b'));
  expect(domHelper.getNodeIndex(get(root, 'i'))).toBe(2);
  expect(domHelper.getNodeIndex(get(root, 'i'), true)).toBe(1);
});

// `^` marks the start of the range and is taken out before the check. In the last case no block
// stands between the text and the editor's body, so the result is 0.
test.each([
  ['<div>^text</div>', 1],
  ['<div>|^text</div>', 1],
  [`<div>|${bookmark}<b>|^text</b></div>`, 1],
  ['<div>text|<b>^text</b></div>', 0],
  ['<div>|text^</div>', 0],
  ['<div><br>^</div>', 1],
  ['<div>text<br>^</div>', 0],
  ['^text<div></div>', 0],
])('knows the start of a block: %s', (html, expected) => {
  const root = edit(html);
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT);
  // Stops at the text with the mark, so each case must contain one.
  while (!walker.nextNode()?.nodeValue?.includes('^'));
  const text = walker.currentNode as Text;
  const offset = text.data.indexOf('^');
  text.deleteData(offset, 1);
  const range = document.createRange();
  range.setStart(text, offset);
  // A text that held nothing but the mark is replaced by a position in its parent. `<br>^` thus
  // gives offset 1 in the `div`, the caret behind the break of an empty line. The index must be
  // read while the text is still attached.
  if (text.length === 0) {
    range.setStart(text.parentNode as Node, domHelper.getNodeIndex(text));
    text.remove();
  }
  expect(domHelper.isStartInblock(range)).toBe(expected);
});

test('knows the end of a node', () => {
  const root = edit('<div><b>one</b>two</div>');
  const isAtEnd = (node: Node, offset: number, ancestor: Node) =>
    domHelper.isInNodeEndBoundary({ startContainer: node, startOffset: offset }, ancestor);
  const bold = get(root, 'b');
  const text = bold.firstChild as Text;
  expect(isAtEnd(text, 3, bold)).toBe(true);
  expect(isAtEnd(text, 2, bold)).toBe(false);
  // The text ends there, but `b` has a sibling behind it, so the climb to the root fails.
  expect(isAtEnd(text, 3, root)).toBe(false);
  expect(isAtEnd(get(root, 'div'), 2, root)).toBe(true);
});

// Even an empty `id` prevents a merge. In the second case the outer red wins over the inner blue,
// because the outer declarations are joined last.
test.each([
  [
    'siblings',
    '<b>one</b><b id="">x</b><b>two</b><b>three</b>',
    'b:nth-child(3)',
    '<b>one</b><b id="">x</b><b>twothree</b>',
  ],
  [
    'a blank beside the only span',
    '<span style="color: red;"><span style="color: blue;">one</span> </span>',
    'span',
    '<span style="color: red;">one </span>',
  ],
  [
    'the same style deeper inside',
    '<span style="color: red;">a <i><span style="color: red;">b</span></i></span>',
    'span',
    '<span style="color: red;">a <i>b</i></span>',
  ],
  [
    'but no variable',
    '<span style="color: red;">a <span class="variable" style="color: red;">b</span></span>',
    'span',
    '<span style="color: red;">a <span class="variable" style="color: red;">b</span></span>',
  ],
])('merges %s', (_, html, selector, expected) => {
  const root = edit(html);
  domHelper.mergeSibling(get(root, selector));
  domHelper.mergeChild(get(root, selector));
  expect(root.innerHTML).toBe(expected);
});

test('a new style replaces that of the spans inside', () => {
  const root = edit('<span style="color: red;">a<span style="color: blue;">b</span></span>');
  // Without the style argument the inner blue would win and its span would stay. Setting red on it
  // makes both spans equal, so the inner one is unwrapped.
  domHelper.mergeChild(get(root, 'span'), { style: 'color: red' });
  expect(root.innerHTML).toBe('<span style="color: red;">ab</span>');
});

// Null means that the markup stays as it is. Unlike in `mergeChild`, the inner style wins here. A
// link takes on the colour of its only span but keeps that span.
test.each([
  ['<span style="color: red;"><span id="" style="color: blue;">a</span></span>', null],
  [
    '<span style="color: red; width: 1px;"><span style="color: blue;">a</span></span>',
    '<span style="width: 1px; color: blue;">a</span>',
  ],
  [
    '<a><span style="color: blue;">a</span></a>',
    '<a style="color: blue; text-decoration: underline;"><span style="color: blue;">a</span></a>',
  ],
  ['<b><b>a</b> b</b>', '<b>a b</b>'],
  ['<font color="red"><font color="blue">a</font></font>', null],
])('merges with the parents: %s', (html, expected) => {
  const root = edit(html);
  // Selects the inner element of each case, two levels below the root.
  domHelper.mergeToParent(get(root, ':scope > * > *'));
  expect(root.innerHTML).toBe(expected ?? html);
});

test('wraps what stands between blocks', () => {
  // The line break between the two blocks gets no block of its own, while the blank before "four"
  // belongs to a run with text and is wrapped with it.
  const root = edit('one<b>two</b><div>three</div>\n<ul></ul> four');
  domHelper.wrapChildBlock(root, 'div');
  const start = `<div style="${domHelper.blockDefaultStyle}">`;
  expect(root.innerHTML).toBe(
    `${start}one<b>two</b></div><div>three</div>\n<ul></ul>${start} four</div>`,
  );
});
