/*
 * Pastes hand-made clipboard contents into a test editor and checks its markup, its text as a
 * reader sees it, undo and the popup with the paste options. The starting markup has the caret at
 * `|`, or a selection from `^` to `|`. Short pastes are done when the event has been dispatched,
 * so most tests read the result at once; waiting is needed for the popup, for embedded pictures
 * and for a long paste. Two helpers wrap fragments in the kind of document that Word and Excel put
 * on the clipboard.
 */
import { expect, test, vi } from 'vitest';
import { createTestEditor } from '../testing/createTestEditor.ts';
import { prepareForPlainPaste } from './plainText.ts';

type TestEditor = ReturnType<typeof createTestEditor>['editor'];

/**
 * Strings are stored under their key as the type. A file brings its own type, so its key has no
 * effect. Browsers insert nothing for a paste event made by a script: whatever arrives in the body
 * was put there by the editor's own handler.
 */
function pasteInto(editor: TestEditor, content: Record<string, string | File>): void {
  const clipboardData = new DataTransfer();
  for (const [type, value] of Object.entries(content)) {
    if (typeof value === 'string') clipboardData.setData(type, value);
    else clipboardData.items.add(value);
  }
  const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
  editor.getBody().dispatchEvent(event);
}

/** The text as a reader sees it. */
function read(element: HTMLElement): string {
  // biome-ignore lint/performance/useDomNodeTextContent: only this has the line breaks.
  return element.innerText.replaceAll('\u200b', '').replaceAll('\u00a0', ' ').trim();
}

/**
 * The `meta` elements are what `detectWordOrExcel` goes by. The looks are in the style sheet
 * alone, so they survive only if they are copied onto the elements before the classes are removed.
 */
const word = (body: string) => `<html xmlns:w="urn:schemas-microsoft-com:office:word">
<head><meta name=ProgId content=Word.Document><meta name=Generator content="Microsoft Word 15">
<style><!--
 p.MsoNormal, li.MsoNormal {mso-style-parent:""; margin:0cm; font-size:11.0pt; font-family:"Calibri",sans-serif;}
 span.Strong {color:#C00000; mso-style-name:x;}
--></style></head>
<body lang=EN-US><!--StartFragment-->${body}<!--EndFragment--></body></html>`;

/**
 * Word's list items are plain paragraphs. The level is found only in `mso-list`, and the kind of
 * list only in the marker, which is ordinary text inside the `mso-list:Ignore` span and must not
 * show up in the item.
 */
const bullet = (level: number, marker: string, text: string) =>
  `<p class=MsoListParagraph style='margin-left:36pt;text-indent:-18pt;mso-list:l0 level${level} lfo1'><![if !supportLists]><span style='font-family:Symbol'><span style='mso-list:Ignore'>${marker}<span style='font:7.0pt "Times New Roman"'>&nbsp;&nbsp; </span></span></span><![endif]>${text}<o:p></o:p></p>`;

test('a text from a word processor keeps words, blanks, looks and lists', () => {
  const { editor } = createTestEditor('<div>Before |after</div>');
  const list = [
    bullet(1, '·', 'apples'),
    bullet(2, 'o', 'red <b>ones</b>'),
    bullet(1, '·', 'pears'),
    '<p class=MsoNormal>then</p>',
    bullet(1, '2.', 'second'),
  ].join('\n\n');
  // The line break in the source stands for a blank, so `Total` and `net` have to end up in one
  // line with a space between them.
  const text =
    '<p class=MsoNormal>Total\r\n<b>net</b> <span class=Strong>sum</span><o:p></o:p></p>';
  pasteInto(editor, { 'text/html': word(`${text}\n${list}`), 'text/plain': 'unused' });

  // The first paragraph continues the line of `Before`. The paste ends with a list, which doesn't
  // take in the words behind the caret, so `after` gets a line of its own.
  expect(read(editor.getBody()).split(/\n+/)).toEqual([
    'Before Total net sum',
    'apples',
    'red ones',
    'pears',
    'then',
    'second',
    'after',
  ]);
  const body = editor.getBody();
  // Level 2 has to become a list inside the item before it, not a second list beside it.
  expect(body.querySelector('ul > li > ul > li')?.textContent).toBe('red ones');
  // The marker `2.` makes the list an ordered one and also sets its first number.
  expect(body.querySelector('ol')?.start).toBe(2);
  const strong = [...body.querySelectorAll('span')].find(
    ({ textContent }) => textContent === 'sum',
  );
  // `#C00000` from the rule for `span.Strong`, now inline: hexadecimal C0 is 192.
  expect(strong?.style.color).toBe('rgb(192, 0, 0)');
  expect(editor.getContent()).not.toMatch(/mso|Mso|<style|class=|zuv_/);
});

test('a few words from a word processor stay in the line', () => {
  const { editor } = createTestEditor('<div>Dear | Wu</div>');
  // Nothing here is a block, so there is no line to break and the blanks between the elements must
  // survive.
  pasteInto(editor, { 'text/html': word('<span lang=EN-US>Mr</span> <b>Li</b>, Mrs') });
  expect(read(editor.getBody())).toBe('Dear Mr Li, Mrs Wu');
});

test('words from a heading stay in the line, and an empty line becomes a heading', () => {
  const heading = { 'text/html': '<!--StartFragment--><h2>Mr Li</h2><!--EndFragment-->' };
  const { editor } = createTestEditor('<h2>Dear | Wu</h2>');
  pasteInto(editor, heading);
  expect(editor.getContent()).toBe('<h2>Dear Mr Li Wu</h2>');
  // A line with only a `<br>` has no words beside the caret, so the heading keeps its element
  // instead of giving up its words.
  const empty = createTestEditor('<div>|<br></div>');
  pasteInto(empty.editor, heading);
  expect(empty.editor.getBody().querySelector('h2')?.textContent).toContain('Mr Li');
});

// Each row has the pasted HTML and what becomes of `Hi|you`. Paragraphs at the ends hand their
// words to the line, and where two such ends meet, a `<br>` parts them. Lists of several items,
// quotes and signatures stay whole and split the line. A list with a single item gives up its
// words when it is pasted alone, but stays a list when a paragraph follows.
test.each([
  ['<p>one</p><p>two</p>', '<div>Hione<br>twoyou</div>'],
  ['one<div>two</div>', '<div>Hione<br>twoyou</div>'],
  ['<!--StartFragment--><ul><li>a</li></ul><!--EndFragment-->', '<div>Hiayou</div>'],
  ['<ul><li>a</li><li>b</li></ul>', /^<div>Hi<\/div><ul>.*<\/ul><div>you/],
  ['<div>one</div><p>-</p><h3>two</h3>', '<div>Hione</div><p>-</p><div>twoyou</div>'],
  ['<div><p>one</p><ul><li>a</li></ul></div>', /^<div>Hione<\/div><div><ul>.*<\/div><div>you/],
  ['<ul><li>a</li></ul><p>two</p>', /^<div>Hi<\/div><ul>.*<\/ul><div>twoyou<\/div>$/],
  ['<blockquote><p>a</p></blockquote>', /^<div>Hi<\/div><blockquote.*<\/blockquote><div>you/],
  ['<div class="corvane-signature">a</div>', /^<div>Hi<\/div><div class="cor.*<\/div><div>you/],
])('the ends of %s join the line of the caret, and one undo takes it back', (html, expected) => {
  const { editor } = createTestEditor('<div>Hi|you</div>');
  pasteInto(editor, { 'text/html': html });
  // The bookmark at the end of the paste and the inline styles are taken out, as only the
  // structure is compared.
  const pasted = editor
    .getContent()
    .replace(/<span[^>]*zuv_bookmark[^>]*><\/span>| style="[^"]*"/g, '');
  if (typeof expected === 'string') expect(pasted).toBe(expected);
  else expect(pasted).toMatch(expected);
  editor.execCommand('undo');
  expect(editor.getContent()).toBe('<div>Hiyou</div>');
});

// Each end is decided by itself. In the third row nothing stands before the selection, so `one`
// stays a heading, while the `b` behind it takes in `two` without its paragraph. The fourth row is
// the reverse: `a` takes in `one`, and `two` remains a paragraph.
test.each([
  ['<div>a</div><div>^b|</div><div>c</div>', '<div>a</div><h2>one</h2><p>two</p><div>c</div>'],
  ['<div>^a</div><div>b|</div>', '<h2>one</h2><p>two</p>'],
  ['<div>^a|b</div>', '<h2>one</h2><div>twob</div>'],
  ['<div>a^b|</div>', '<div>aone</div><p>two</p>'],
])('the ends keep their format where no words stand beside them: %s', (html, expected) => {
  const { editor } = createTestEditor(html);
  pasteInto(editor, { 'text/html': '<h2>one</h2><p>two</p>' });
  const pasted = editor.getContent().replace(/<span[^>]*zuv_bookmark[^>]*><\/span>/g, '');
  expect(pasted.replace(/ style="[^"]*"/g, '')).toBe(expected);
});

/**
 * The sheet itself has no borders, neither by attribute nor by rule, so a border found later is
 * the default grid. The width of 200pt is about 267 pixels, the sum of the two columns, 100 and
 * 167.
 */
const sheet = (rows: string) => `<html xmlns:x="urn:schemas-microsoft-com:office:excel">
<head><meta name=ProgId content=Excel.Sheet><style>
td {padding:1px; color:black; font-size:11.0pt; border:none; white-space:nowrap; mso-rotate:0;}
.xl65 {background:#FFFF00; text-align:center;}
</style></head><body>
<table border=0 cellpadding=0 cellspacing=0 style='border-collapse:collapse;width:200pt'>
<colgroup><col width=100><col width=167></colgroup><!--StartFragment-->${rows}<!--EndFragment--></table></body></html>`;

test('cells from a spreadsheet keep their words, widths and colours, and get a grid', () => {
  const { editor } = createTestEditor('<div>|</div>');
  pasteInto(editor, {
    'text/html': sheet(
      '<tr><td class=xl65>\n  Total <b>net</b> sum\n </td><td> 1 </td></tr><tr><th>A</th><td></td></tr>',
    ),
  });
  const table = editor.getBody().querySelector('table') as HTMLTableElement;
  const cells = [...table.rows].flatMap((row) => [...row.cells]);
  // White space at the ends of a cell goes, including the line breaks of the source, but the
  // blanks around `net` stay.
  expect(cells.map(({ textContent }) => textContent)).toEqual(['Total net sum', '1', 'A', '']);
  expect(cells.map(({ tagName }) => tagName)).toEqual(['TD', 'TD', 'TD', 'TD']);
  // The background comes from the rule for `.xl65`. The border is the grid colour `666666`, and
  // hexadecimal 66 is 102.
  expect(cells[0]?.style).toMatchObject({
    backgroundColor: 'rgb(255, 255, 0)',
    borderWidth: '1px',
    borderStyle: 'solid',
    borderColor: 'rgb(102, 102, 102)',
  });
  expect(table.querySelector('col')).toBeNull();
  // The columns are gone, so their widths must have moved to the cells. Only the order is
  // compared, not exact pixels.
  expect(Number(cells[0]?.width)).toBeLessThan(Number(cells[1]?.width));
  // There is a line to write in before and after the table.
  const lines = [...editor.getBody().children];
  expect([lines[0], lines.at(-1)].map((line) => line?.textContent)).toEqual(['', '']);
});

test('a web page keeps its look, but runs and loads nothing', () => {
  const { editor } = createTestEditor('<div>|</div>');
  const attack = vi.fn();
  // For a frame in this page `parent` is this window, so a script or handler that ran in there
  // would reach the spy.
  Object.assign(window, { attack });
  // In `<scr<script>ipt>`, cutting out the inner tag would put a new one together. Only the word
  // `kept` may remain of it, as text.
  pasteInto(editor, {
    'text/html': `<style>.note { color: red; position: relative; height: 20px } img { width: 50%; height: auto } @import "http://localhost/x.css";</style>
      <script>parent.attack()</script><scr<script>ipt>kept</scr</script>ipt>
      <p class="note" onclick="parent.attack()">Our <a href="javascript:parent.attack()">offer</a></p>
      <img src="x" onerror="parent.attack()"><div style="position:fixed">popup</div>
      <font color="blue" size="5">bold</font>`,
  });
  const html = editor.getContent();
  expect(html).not.toMatch(/script|onclick|onerror|attack|import|popup|height/);
  // The percentage survives because `mergeStyle` reads computed values, not the pixels of a
  // layout.
  expect(html).toContain('<img src="x" style="width:50%">');
  expect(html).toContain('color:rgb(255, 0, 0)');
  // The colour of a `font` is an attribute and stays `blue`, unlike the `red` of a rule, which is
  // read back as `rgb(255, 0, 0)`. Size 5 becomes 24px.
  expect(html).toContain('<span style="color:blue;font-size:24px">bold</span>');
  expect(read(editor.getBody())).toMatch(/kept.*\s+Our offer\s+bold/);
  expect(attack).not.toHaveBeenCalled();
});

test('the text alone can be kept, and the format again', async () => {
  const { editor } = createTestEditor('<div>Dear |Wu</div>');
  pasteInto(editor, {
    'text/html': '<b>Mr</b><i> and Mrs </i>',
    'text/plain': 'Mr and Mrs ',
  });
  const choose = async (name: string) => {
    // An option that is missing or still hidden throws, which makes `waitFor` try again.
    const option = await vi.waitFor(() => {
      const item = editor.getEditorContainer().querySelector<HTMLElement>(`[_clk=${name}]`);
      if (!item?.checkVisibility()) throw new Error(`no ${name}`);
      return item;
    });
    option.click();
  };
  const formatted = editor.getContent();
  expect(formatted).toContain('<b>Mr</b>');
  await choose('keep_plain');
  expect(editor.getContent()).not.toMatch(/<b>|<i>/);
  expect(read(editor.getBody())).toBe('Dear Mr and Mrs Wu');
  await choose('keep_format');
  expect(editor.getContent()).toBe(formatted);
  // Switching between the formats must not add undo steps: one undo leads back to the text before
  // the paste, and one redo to the format chosen last.
  editor.execCommand('undo');
  expect(read(editor.getBody())).toBe('Dear Wu');
  editor.execCommand('redo');
  expect(editor.getContent()).toBe(formatted);
  // A key event made by a script types nothing, but it counts as the user going on. That closes
  // the popup and takes the bookmark out of the text.
  editor.getBody().dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }));
  expect(editor.getEditorContainer().querySelector('.e_paste_m_wrap')).toBeNull();
  expect(editor.getBody().querySelector('.zuv_bookmark')).toBeNull();
});

test('a long paste shows that it is running, and goes where it was started', async () => {
  const { editor } = createTestEditor('<div>Dear |Wu</div>');
  const waitFor = vi.fn();
  editor.on('WaitForPaste', waitFor);
  // The comment makes the HTML long enough for the sign to appear, without adding anything to
  // read.
  pasteInto(editor, { 'text/html': `<b>Mr </b><!--${'x'.repeat(300_000)}-->` });
  const sign = editor.getEditorContainer().querySelector('.e_paste_running');
  expect(sign?.checkVisibility()).toBe(true);
  // The user goes on writing in the meantime.
  const text = editor.getBody().firstChild?.firstChild as Text;
  // The caret is now in front of `Dear`, yet the paste has to land before `Wu`, where it was
  // started.
  editor.selection.getRange().setStart(text, 0).collapse(true).select();
  // The event hands over something to wait for, which settles once the paste is done.
  await waitFor.mock.lastCall?.[0];
  expect(read(editor.getBody())).toBe('Dear Mr Wu');
  expect(sign?.checkVisibility()).toBe(false);
});

test('plain text becomes lines', () => {
  const lines = (text: string) => {
    const element = document.createElement('div');
    element.innerHTML = prepareForPlainPaste(text);
    // Outside a document `innerText` has no line breaks, so the element must be attached while it
    // is read.
    document.body.append(element);
    const shown = read(element);
    element.remove();
    return shown;
  };
  expect(lines('one\r\ntwo')).toBe('one\ntwo');
  // The `<b>` must come out as text and not as an element, and both blanks after it must be kept.
  expect(lines('one\n\ntwo\n<b>  three')).toBe('one\ntwo\n<b>  three');
  expect(lines('\r\n')).toBe('');
  expect(prepareForPlainPaste('see https://example.com/a')).toContain(
    '<a href="https://example.com/a"',
  );
});

test('with the setting for plain text, nothing else is pasted', () => {
  const { editor } = createTestEditor('<div>|</div>', { cfg_always_paste_plain: true });
  pasteInto(editor, { 'text/html': '<b>bold</b>', 'text/plain': 'bold' });
  // The command is another way in than the event, and the setting has to hold for it too.
  editor.execCommand('paste', '<i>more</i>');
  expect(editor.getContent()).not.toMatch(/<b>|<i>|zuv_/);
  expect(read(editor.getBody())).toBe('boldmore');
  expect(editor.getEditorContainer().querySelector('.e_paste_m_wrap')).toBeNull();
});

const png =
  '89504e470d0a1a0a0000000d4948445200000001000000010806000000' +
  '1f15c4890000000d49444154789c6360606060000000050001a5f645400000000049454e44ae426082';

test('pictures that only the other program has are embedded', async () => {
  const { editor } = createTestEditor('<div>|</div>');
  // The digits follow the `}` of `blipuid` and end at the next one, which is where
  // `readRtfPictures` looks. `0123` is too short to be mistaken for a picture, as at least 40
  // digits are needed.
  const picture = `{\\pict{\\*\\picprop}\\picw1\\pngblip\\bliptag1{\\*\\blipuid 0123}${png}}`;
  // Pictures are matched by position, and only if their numbers agree: here one `img` and one
  // `shppict` group. The `nonshppict` copy isn't counted.
  pasteInto(editor, {
    'text/html': word('<p class=MsoNormal>See <img src="file:///C:/Temp/clip.png"> here</p>'),
    'text/rtf': `{\\rtf1 {\\*\\shppict${picture}}{\\nonshppict{\\pict\\wmetafile8 00}}}`,
  });
  const image = await vi.waitFor(() => {
    const found = editor.getBody().querySelector('img');
    if (!found) throw new Error('no picture');
    return found;
  });
  expect(image.getAttribute('src')).toMatch(/^data:image\/png;base64,iVBOR/);
});

test('scrolls to the end of a long paste', () => {
  const { editor } = createTestEditor('<div>|</div>');
  pasteInto(editor, { 'text/plain': 'line\n'.repeat(200) });
  expect(editor.getWin().scrollY).toBeGreaterThan(0);
  // Having scrolled isn't enough: the caret must also be above the lower edge of the window.
  expect(editor.selection.getRange().getOffset().top).toBeLessThan(editor.getWin().innerHeight);
});
