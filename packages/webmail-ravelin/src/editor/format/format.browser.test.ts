/*
 * Runs the formatting commands in a browser on small pieces of HTML and compares the markup that
 * results. In that HTML, `^` marks where the selection begins and `|` where it ends; a lone `|` is
 * a caret. `run` executes commands in order, while `type` presses keys, and both shorten the
 * result with `simplify` so that the expected strings stay readable. Tests that need several looks
 * at one editor, such as those for undo and the format painter, create it themselves.
 */
import { describe, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { createTestEditor } from '../testing/createTestEditor.ts';

/**
 * The arguments are passed on to `execCommand` as they are, so `['paragraph', 'h2']` becomes
 * `execCommand('paragraph', 'h2')`.
 */
type Command = [name: string, ...args: unknown[]];

/** Without the styles that every block and list has. */
const simplify = (html: string) =>
  html
    .replaceAll(' style="margin: 0px;"', '')
    .replaceAll('padding: 0px 0px 0px 24px; margin: 2px 0px; ', '')
    .replaceAll('padding-left: 0px; ', '')
    .replaceAll(' text-indent: 0px;', '');

/**
 * All commands share one editor, so each starts from the markup and selection that the one before
 * has left.
 */
function run(html: string, ...commands: Command[]): string {
  const { editor, getMarked } = createTestEditor(html);
  for (const [name, ...args] of commands) editor.execCommand(name, ...args);
  return simplify(getMarked());
}

function testCommands(cases: [html: string, commands: Command[], expected: string][]) {
  test.each(cases)('%s %j', (html, commands, expected) => {
    expect(run(html, ...commands)).toBe(expected);
  });
}

/**
 * The keys go to the element that has the focus, so `createTestEditor` has to leave it in the
 * text.
 */
async function type(html: string, keys: string): Promise<string> {
  const { getMarked } = createTestEditor(html);
  await userEvent.keyboard(keys);
  return simplify(getMarked());
}

/**
 * Control is released again at the end; otherwise the letters that follow would count as shortcuts
 * too.
 */
const ctrl = (key: string) => `{Control>}${key}{/Control}`;

describe('characters', () => {
  // Where a selection covers only part of a formatted element, the element is split: clearing the
  // colour of `two` leaves a yellow span on each side. Only the format in question goes, so a
  // `font` element loses its `color` but keeps its `size`, and removing the underline leaves the
  // line through the text.
  testCommands([
    [
      '<div>a ^red| word</div>',
      [['forecolor', '#ff0000']],
      '<div>a ^<span style="color:#ff0000">red</span>| word</div>',
    ],
    [
      '<div>^a<font color="red" size="5">b</font>|</div>',
      [['forecolor', 'blue']],
      '<div>^<span style="color:blue">a<font size="5">b</font></span>|</div>',
    ],
    [
      '<div><span style="background-color: yellow">one ^two| three</span></div>',
      [['backcolor', 'transparent']],
      '<div><span style="background-color: yellow">one </span>^two|<span style="background-color: yellow"> three</span></div>',
    ],
    [
      '<div>o^ne <b>|two</b></div>',
      [['forecolor', 'blue']],
      '<div>o^<span style="color:blue">ne </span>|<b>two</b></div>',
    ],
    [
      '<div>o^ne <sub>two</sub> th|ree</div>',
      [['superscript']],
      '<div>o^<sup>ne two th</sup>|ree</div>',
    ],
    // A selection of lines ends in front of the next one.
    [
      '<div>^one</div><div>|two</div>',
      [['fontsize', '24px']],
      '<div>^<span style="font-size:24px">one</span>|</div><div>two</div>',
    ],
    ['<div><b>a ^plain| word</b></div>', [['bold']], '<div><b>a </b>^plain|<b> word</b></div>'],
    [
      '<h1>a ^plain| word</h1>',
      [['bold']],
      '<h1>a ^<span style="font-weight:normal">plain</span>| word</h1>',
    ],
    [
      '<div><span style="text-decoration: underline line-through">^one|</span></div>',
      [['underline']],
      '<div>^<span style="text-decoration: line-through;">one</span>|</div>',
    ],
    ['<div>^x|y</div>', [['fontborder'], ['fontborder']], '<div>^x|y</div>'],
    ['<div>H^2|O</div>', [['superscript'], ['subscript']], '<div>H^<sub>2</sub>|O</div>'],
  ]);

  // In the last row nothing is typed, so the line break has to stay beside the still empty `b`, as
  // the line has no other content.
  test.each([
    ['<div>word|</div>', `${ctrl('b')} bold${ctrl('b')} not`, '<div>word<b> bold</b> not|</div>'],
    // The line break of an empty line goes when it is no longer needed.
    [
      '<div>|<br></div>',
      `${ctrl('b')}${ctrl('i')}one{Enter}two`,
      '<div><b><i>one</i></b></div><div><b><i>two|</i></b></div>',
    ],
    ['<div>|<br></div>', ctrl('b'), '<div><b>|</b><br></div>'],
  ])('a format at the caret is for what is typed next: %s %s', async (html, keys, expected) => {
    expect(await type(html, keys)).toBe(expected);
  });

  test('a variable stays a span of its own', () => {
    const variable =
      '<span data-variable="name" style="color: red;" contenteditable="false">Li</span>';
    const { editor } = createTestEditor(`<div>${variable}^ and|</div>`);
    // The new span has the same colour as its neighbour. If the two were joined, the text of the
    // variable would be `Li and`.
    editor.execCommand('forecolor', 'red');
    expect(editor.getBody().querySelector('[data-variable]')?.textContent).toBe('Li');
  });
});

describe('paragraphs', () => {
  const lines = '<div>^one</div><div>two</div><div>|three</div>';
  // One step of indent is 40 pixels, so two steps forward and one back leave 40. Taking back the
  // last step leaves a margin of 0, not a block without a style.
  const indented = (pixels: number, text: string) =>
    `<div style="margin-left: ${pixels}px;">${text}</div>`;
  // The third line stays as it is because the selection ends in front of its text. Where there are
  // leading blanks, `decreaseindent` takes four of them, so six become two. Loose text beside an
  // inner block is wrapped in a `div` of its own, which keeps the alignment off the inner block.
  testCommands([
    [
      lines,
      [['increaseindent'], ['increaseindent'], ['decreaseindent']],
      `${indented(40, '^one')}${indented(40, 'two')}<div>|three</div>`,
    ],
    // The blank belongs between the words.
    [
      '<div>|Dear<b> Mr Wu</b></div>',
      [['increaseindent'], ['decreaseindent']],
      indented(0, '|Dear<b> Mr Wu</b>'),
    ],
    ['<div>|      six</div>', [['decreaseindent']], indented(0, '|  six')],
    [
      '<div>te|xt<div>inner</div></div>',
      [['aligncenter']],
      '<div><div style="margin: 0px; text-align: center;">te|xt</div><div>inner</div></div>',
    ],
    [
      '<div><span style="font-size:10px;color:red">te|xt</span></div>',
      [['paragraph', 'h2']],
      '<h2><span style="color: red;">te|xt</span></h2>',
    ],
    ['<ul><li>te|xt</li></ul>', [['paragraph', 'h2']], '<ul><li><h2>te|xt</h2></li></ul>'],
    ['<h2>te|xt</h2>', [['textindent']], '<h2 style="text-indent: 2em;">te|xt</h2>'],
  ]);
});

describe('lists', () => {
  const list = (items: string) => `<ol>${items}</ol>`;
  const nested = (style: string, items: string) =>
    `<ol style="list-style-type: ${style};">${items}</ol>`;
  // An item that leaves its list splits it: `one` and `three` end up in separate lists around
  // `two`. The four generated rows do the same one level down, with and without neighbours. There
  // `x` joins the outer list, an earlier `w` stays nested under `one`, a later `y` becomes nested
  // under `x`, and the text `behind` follows in a `div` of the new item, so that the order of the
  // text doesn't change.
  testCommands([
    [
      '<div>^one</div><div>two</div><div>|three</div>',
      [['numlist', 'upper-roman'], ['bullist']],
      '<ul style="list-style-type: disc;"><li>^one</li><li>two</li></ul><div>|three</div>',
    ],
    [
      '<table><tbody><tr><td>ce|ll</td></tr></tbody></table>',
      [['bullist']],
      '<table><tbody><tr><td><ul style="list-style-type: disc;"><li>ce|ll</li></ul></td></tr></tbody></table>',
    ],
    [
      list('<li>one</li><li>|two</li><li>three</li>'),
      [['increaseindent']],
      list(`<li>one${nested('lower-alpha', '<li>|two</li>')}</li><li>three</li>`),
    ],
    [
      list('<li>one</li><li>|two</li><li>three</li>'),
      [['decreaseindent']],
      '<ol><li>one</li></ol><div>|two</div><ol><li>three</li></ol>',
    ],
    ...[
      ['<li>|x</li>', '', '', ''],
      ['<li>|x</li><li>y</li>', '', '<ol><li>y</li></ol>', ''],
      ['<li>w</li><li>|x</li>', '<ol><li>w</li></ol>', '', ''],
      ['<li>w</li><li>|x</li><li>y</li>', '<ol><li>w</li></ol>', '<ol><li>y</li></ol>', ''],
    ].map(([inner, before, after]): [string, Command[], string] => [
      `<ol><li>one<ol>${inner}</ol>behind</li></ol>`,
      [['decreaseindent']],
      `<ol><li>one${before}</li><li>|x${after}<div>behind</div></li></ol>`,
    ]),
    [
      '<ul><ul><li>one</li></ul><li>|two</li></ul>',
      [['bullist']],
      '<ul><ul><li>one</li></ul></ul><div>|two</div>',
    ],
    [
      list('<li>^one</li><li>two</li><li>three|</li>'),
      [['numlist']],
      '<div>^one</div><div>two</div><div>three|</div>',
    ],
  ]);

  test('Tab nests an item from anywhere in it', async () => {
    // The caret stands inside the word, so the whole item has to move without the text being split
    // there.
    expect(await type(list('<li>one</li><li>tw|o</li>'), '{Tab}')).toBe(
      list(`<li>one${nested('lower-alpha', '<li>tw|o</li>')}</li>`),
    );
  });

  test.each([
    ['<div>one|</div>', '<div>one    two|</div>'],
    ['<div>one</div><table><tbody><tr><td>a|</td><td>b</td></tr></tbody></table>', 'two'],
  ])('Tab stays in the text of %s', async (html, expected) => {
    // Blanks can come back as an entity or as the character itself, so both are made plain before
    // comparing. For the table, it is enough that what is typed after Tab still lands in the text.
    expect((await type(html, '{Tab}two')).replaceAll(/&nbsp;|\u00a0/g, ' ')).toContain(expected);
  });

  test('Tab leaves the text after Escape', async () => {
    const html = '<div>one|</div>';
    expect(await type(html, '{Escape}{Tab}')).toBe(html);
    expect(await type(html, '{Escape}{Shift>}{Tab}{/Shift}')).toBe(html);
    // Typing after Escape ends the exception, so this Tab has to change the text again.
    expect(await type(html, '{Escape}two{Tab}')).not.toBe('<div>onetwo|</div>');
  });

  test('Shift+Tab takes back what Tab has indented', async () => {
    const html = '<div>^one</div><div>two|</div>';
    // Without this check, the test would also pass if neither key did anything.
    expect(await type(html, '{Tab}')).not.toBe(html);
    const back = await type(html, '{Tab}{Shift>}{Tab}{/Shift}');
    // Going back leaves a margin of 0 pixels, which counts as no indent here.
    expect(back.replaceAll(' style="margin-left: 0px;"', '')).toBe(html);
  });

  test.each([
    '<div>one|</div>',
    list('<li>one</li><li>two|</li>'),
    '<table><tbody><tr><td>one|</td><td>two</td></tr></tbody></table>',
  ])('an input method gets the Tab that chooses what it suggests in %s', (html) => {
    const { editor, getMarked } = createTestEditor(html);
    const before = getMarked();
    // Browsers report key code 229 for keys that an input method is handling, and `code` still
    // names the physical key. A handler that looked at `code` alone would take this for an
    // ordinary Tab.
    const init = { keyCode: 229, code: 'Tab', isComposing: true, bubbles: true, cancelable: true };
    const key = new KeyboardEvent('keydown', init);
    editor.getBody().dispatchEvent(key);
    // Both matter: the event must stay unprevented for the input method, and the text must not
    // change.
    expect([key.defaultPrevented, getMarked()]).toEqual([false, before]);
  });

  test('Tab nests an item, and Enter in an empty one leaves its list', async () => {
    // The first Tab nests the third item. After `sub`, one Enter makes an empty nested item, the
    // next moves it to the outer list, and the last turns it into a `div` behind the list.
    const keys = '{Enter}two{Enter}{Tab}sub{Enter}{Enter}{Enter}out';
    expect(await type(list('<li>one|</li>'), keys)).toBe(
      `${list(`<li>one</li><li>two${nested('lower-alpha', '<li>sub</li>')}</li>`)}<div>out|</div>`,
    );
  });
});

test('formats the lines of selected cells, and not the cells around them', () => {
  const { editor } = createTestEditor(
    '<table><tbody><tr><td><div>one|</div><div>two</div></td><td><br></td></tr></tbody></table>',
  );
  // Read through the editor, so that the comparison after undo is between two texts written in the
  // same way.
  const written = editor.getContent();
  const table = editor.getBody().querySelector('table');
  editor.execCommand('selectalltable', table);
  const runOnCells = (...command: Command) => {
    editor.execCommand(...command);
    const html = simplify(editor.getContent());
    // Drops list styles and the tags around the cells, which leaves just the cells and their
    // blocks to compare.
    return html.replaceAll(/ style="list-style-type: [a-z]+;"|<\/?t(?:able|body|r)>/g, '');
  };
  expect(runOnCells('numlist')).toBe(
    '<td><ol><li>one</li><li>two</li></ol></td><td><ol><li><br></li></ol></td>',
  );
  // The second run switches the lists off, and the empty cell keeps its line break inside a `div`.
  expect(runOnCells('numlist')).toBe(
    '<td><div>one</div><div>two</div></td><td><div><br></div></td>',
  );
  // One undo for each of the two list commands.
  editor.execCommand('undo');
  editor.execCommand('undo');
  expect(editor.getContent()).toBe(written);
  // The table is looked up again, as undo may have replaced the element that `table` refers to.
  editor.execCommand('selectalltable', editor.getBody().querySelector('table'));
  expect(runOnCells('paragraph', 'h1')).toBe(
    '<td><h1>one</h1><h1>two</h1></td><td><h1><br></h1></td>',
  );
});

describe('links', () => {
  const href = 'http://a.b';
  const old = '<a href="http://x.y">';
  // The command adds the `target` itself; the cases pass only `href`.
  const set = `<a href="${href}" target="_blank">`;
  // At a caret outside a link, the address becomes the text. A link that is touched only in part
  // is changed or removed as a whole, so `the p|age` ends up as one new link. When `text` is given
  // at the end of a link, the new link goes behind the old one. An address that amounts to a
  // script, even with a line break in its scheme, leaves the text as it was.
  testCommands([
    ['<div>^two words|</div>', [['link', { href }]], `<div>${set}two words</a>|</div>`],
    ['<div>a| b</div>', [['link', { href }]], `<div>a${set}http://a.b</a>| b</div>`],
    [`<div>${old}the p|age</a></div>`, [['link', { href }]], `<div>${set}the page</a>|</div>`],
    [
      `<div>s^ee ${old}the| page</a></div>`,
      [['link', { href }]],
      `<div>s${set}ee the page</a>|</div>`,
    ],
    [
      `<div>${old}the page|</a> now</div>`,
      [['link', { href, text: 'new' }]],
      `<div>${old}the page</a>${set}new</a>| now</div>`,
    ],
    [`<div>${old}th^e p|age</a></div>`, [['unlink']], '<div>th^e p|age</div>'],
    ['<div>^text|</div>', [['link', { href: ' java\nscript:alert(1)' }]], '<div>^text|</div>'],
  ]);
});

test('the format painter paints once what is selected or clicked next, but no link', () => {
  const { editor } = createTestEditor(
    '<div><a href="http://a.b"><b>bo|ld</b></a></div><div>one two</div><p>last</p>',
  );
  // Stands in for the end of a mouse selection: selects the first `length` characters of the
  // element's text, then reports the released button. A length of 0 is a plain click.
  const release = (selector: string, length: number) => {
    const node = editor.getBody().querySelector(selector);
    const range = editor.selection.createRange();
    if (node?.firstChild) range.setEnd(node.firstChild, length).setStart(node.firstChild, 0);
    range.select(true);
    node?.dispatchEvent(new MouseEvent('mouseup', { bubbles: true }));
  };
  editor.execCommand('formatmatch');
  release('div + div', 3);
  // The painter was used up by the release before, so `last` has to stay plain this time.
  release('p', 2);
  expect(simplify(editor.getContent())).toContain('<div><b>one</b> two</div><p>last</p>');
  // Puts the caret back to the start of the bold link, so that the painter picks up its format
  // again.
  editor.selection.createRange().selectNodeContents(editor.getBody()).collapse(true).select(true);
  editor.execCommand('formatmatch');
  // A click without a selection paints the whole word around it.
  release('p', 0);
  expect(simplify(editor.getContent())).toContain('<p><b>last</b></p>');
});
