/*
 * Runs the editor in a real browser and checks what copy, cut, paste and drop do to its content
 * and to the clipboard. Most tests render an editor, place the caret or a selection by its text,
 * fill the clipboard, press real keys and then read the lines back. Pasting ends later than the
 * key press, so tests poll or wait for the Text only button before they compare. Many then type a
 * single character, whose place in the result shows where the caret was left. The last group holds
 * back the picture's data to look at a cut that is still pending.
 */
import { haveClipboardAlone } from 'corvane-component/testing';
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { startDrag } from 'corvane-testing/device';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { warmUpEditor } from '../core/warmUpEditor.ts';
import {
  button,
  createPicture,
  putOnClipboard,
  readClipboard,
  renderEditor,
} from '../testing/renderEditor.tsx';
import { createCopyEditorImages } from './copyEditorImages.ts';

haveClipboardAlone();

/**
 * A list item as a word processor writes it: a plain paragraph with the bullet as text in a span
 * marked to be ignored. The paste has to drop that marker, so '·' and 'one' become an item that
 * reads just 'one'.
 */
const wordList = (marker: string, text: string) =>
  `<p class=MsoListParagraph style='mso-list:l0 level1 lfo1'><![if !supportLists]><span style='font-family:Symbol;color:red'><span style='mso-list:Ignore'>${marker}<span>&nbsp; </span></span></span><![endif]>${text}<o:p></o:p></p>`;

const mention =
  '<input type="button" class="__tervix_at_block_" value="@Ada" title="ada@example.test">';

describe('paste', () => {
  // In each case, expected maps a selector to the texts of all its matches in document order. A
  // surplus element fails the test just as a missing one does.
  it.each([
    {
      from: 'a word processor',
      html: `<html xmlns:w="urn:schemas-microsoft-com:office:word"><head><style><!-- @list l0:level1 {mso-level-number-format:bullet;} --></style></head><body><!--StartFragment--><p class=MsoNormal>The <b>quick</b>\r\nbrown<span style='mso-spacerun:yes'> </span>fox</p>${wordList('·', 'one')}${wordList('·', 'two')}<!--EndFragment--></body></html>`,
      expected: { p: ['The quick brown fox'], 'ul > li': ['one', 'two'] },
    },
    {
      from: 'a spreadsheet',
      html: '<html xmlns:x="urn:schemas-microsoft-com:office:excel"><body><table><!--StartFragment--><tr><td>North\r\n  East</td><td>12</td></tr><tr><td>South</td><td>7</td></tr><!--EndFragment--></table></body></html>',
      expected: { 'tr > td': ['North East', '12', 'South', '7'] },
    },
    {
      from: 'a web page',
      html: '<h2 onclick="attacked()">Title</h2><p><a href="javascript:attacked()">a</a> <i>b</i><img src="x" onerror="window.attacked=1"></p><script>attacked()</script><form action="attacked"><iframe srcdoc="attacked"></iframe></form>',
      expected: { h2: ['Title'], p: ['a b'] },
    },
    {
      from: 'an online document',
      html: `<article class="quintel-article" data-clipboard-ostrand='["root",{},["h1",{"list":{"isOrdered":true,"listStyleType":"DEC_DEC_DEC_P"}}],["container",{},["p",{"list":{"isOrdered":true}}]]]'><h1>Plan</h1><div data-type="container" style="background-color:#eef"><p>step</p></div></article>`,
      expected: { h1: ['1. Plan'], 'div[style*="border-radius"] ol > li': ['step'] },
    },
  ])('from $from keeps words and structure and brings no script', async ({ html, expected }) => {
    const editor = await renderEditor('');
    editor.handle.focus();
    await putOnClipboard({ 'text/html': html, 'text/plain': 'plain' });
    await userEvent.paste();
    // The button appears once the paste is done, so the content can be read from here on.
    await expect.element(button('Text only')).toBeVisible();
    for (const [selector, texts] of Object.entries(expected)) {
      const found = [...editor.body().querySelectorAll(selector)];
      expect(
        found.map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim()),
        editor.html(),
      ).toEqual(texts);
    }
    // The word 'attacked' is in each handler, script and address of the web page case, and Symbol
    // is the bullet font of the word processor. Neither may be left anywhere in the markup.
    expect(editor.root.innerHTML).not.toMatch(/attacked|Symbol/);
    // The onerror of the picture would set this property if it ever ran.
    expect(window).not.toHaveProperty('attacked');
  });

  // Each case has the pasted HTML, the lines after an added '!', and the colours of 'one' and
  // 'two'. With the caret between 'Hi' and 'you', the first pasted line joins 'Hi' and the last
  // one takes 'you', which gives 'Hione' and 'two!you'. A colour of its own, such as red, wins
  // over the grey of the line. A table joins neither side, so the caret goes on behind it.
  it.each([
    ['<p>one</p><p>two</p>', ['Hione', 'two!you'], 'grey grey'],
    ['<h2>one</h2><p>-</p><p style="color: red">two</p>', ['Hione', '-', 'two!you'], 'grey red'],
    ['one<div>two</div>', ['Hione', 'two!you'], 'grey grey'],
    ['<ul><li>one two</li></ul>', ['Hione two!you'], 'grey grey'],
    ['<p>one</p><ul><li>two</li></ul>', ['Hione', 'two', '!you'], 'grey grey'],
    ['<table><tr><td>one two</td></tr></table>', ['Hi', 'one two', '!you'], 'grey grey'],
  ])('joins the line of the caret and takes on its colour: %s', async (html, lines, colors) => {
    const editor = await renderEditor('<div style="color: grey; font-size: 18px">Hiyou</div>');
    editor.select('Hi', 'end');
    await putOnClipboard({ 'text/html': html, 'text/plain': 'unused' });
    await userEvent.paste();
    await expect.element(button('Text only')).toBeVisible();
    await userEvent.keyboard('!');
    const body = editor.body();
    const found = [...body.querySelectorAll('div, p, li, td')].map((line) => line.textContent);
    expect(found, editor.html()).toEqual(lines);
    const colorOf = (text: string) => {
      // Inner elements come after their ancestors in document order, so the last match is the
      // innermost one that sets a colour around the text.
      const holder = [...body.querySelectorAll<HTMLElement>('*')].findLast(
        ({ textContent, style }) => textContent.includes(text) && style.color,
      );
      return holder?.style.color;
    };
    expect([colorOf('one'), colorOf('two')].join(' ')).toBe(colors);

    // Two steps back: one for the typed '!', one for the whole paste.
    await userEvent.keyboard('{Control>}zz{/Control}');
    expect(editor.text()).toBe('Hiyou');
  });

  // The same text with its line end and double spaces, kept by three different styles. All three
  // have to look alike after the paste.
  it.each([
    '<div style="white-space: pre"><div>one</div><div>  two  three</div></div>',
    '<span style="white-space-collapse: preserve">one\n  two  three</span>',
    '<div style="white-space: pre-wrap">one\n  two  three</div>',
  ])('keeps the lines and spaces that show: %s', async (html) => {
    const { root, select } = await renderEditor('<div>Hiyou</div>');
    select('Hi', 'end');
    await putOnClipboard({ 'text/html': html, 'text/plain': 'unused' });
    await userEvent.paste();
    await expect.element(button('Text only')).toBeVisible();
    // biome-ignore lint/performance/useDomNodeTextContent: with its line breaks.
    expect(root.innerText.replaceAll('\u00a0', ' ')).toBe('Hione\n  two  threeyou');
  });

  // The keys select what is replaced. Where whole lines go, both pasted lines keep their own tags.
  // Without a selection the caret is in front of 'b', so 'two' joins that line and becomes part of
  // its DIV, while 'one' stays an H2.
  it.each([
    ['b', '{Shift>}{End}{/Shift}', 'DIV a|H2 one|P two|DIV c'],
    ['b', '{Control>}a{/Control}', 'H2 one|P two'],
    ['b', '', 'DIV a|H2 one|DIV twob|DIV c'],
  ])('keeps the format of lines that join no words: at %s, %s', async (at, keys, expected) => {
    const { select, body, text } = await renderEditor('<div>a</div><div>b</div><div>c</div>');
    select(at, 'start');
    if (keys) await userEvent.keyboard(keys);
    await putOnClipboard({ 'text/html': '<h2>one</h2><p>two</p>', 'text/plain': 'unused' });
    await userEvent.paste();
    await expect.poll(text).toContain('two');
    const lines = [...body().children].map((line) => `${line.tagName} ${line.textContent}`);
    expect(lines.join('|')).toBe(expected);
  });

  // A pasted table of one cell replaces the content of the cell with the caret and isn't nested in
  // it. The single line break left is the one that an empty line needs to have a height.
  it('replaces a cell by an empty one without adding a line', async () => {
    const { root, select } = await renderEditor('<table><tr><td>one</td></tr></table>');
    select('one', 'end');
    const html = '<table><tr><td><div><br></div></td></tr></table>';
    await putOnClipboard({ 'text/html': html, 'text/plain': '' });
    await userEvent.paste();
    await expect.poll(() => root.querySelector('td')?.textContent).toBe('');
    expect(root.querySelectorAll('td br')).toHaveLength(1);
  });

  it('cleans what is dropped from another program like a paste', async () => {
    const { root, text, html } = await renderEditor('<div>one three</div>');
    const line = root.querySelector('div') as HTMLElement;
    const words = document.createTreeWalker(line, NodeFilter.SHOW_TEXT).nextNode() as Text;
    const range = document.createRange();
    // Setting the start behind the range's end moves the end along, so the range is collapsed in
    // front of 'three' and its rectangle gives the point of the drop.
    range.setStart(words, 4);
    const { left, top, height } = range.getBoundingClientRect();
    const dataTransfer = new DataTransfer();
    dataTransfer.setData('text/html', '<ul><li style="position: fixed">two</li></ul>');
    const place = { clientX: left, clientY: top + height / 2 };
    const drop = new DragEvent('drop', { ...place, bubbles: true, cancelable: true, dataTransfer });
    // False means that the default was prevented: the editor handles the drop and the browser
    // inserts nothing itself.
    expect(line.dispatchEvent(drop)).toBe(false);
    await expect.poll(text).toBe('one twothree');
    expect(html()).not.toMatch(/<li|fixed/);
    await userEvent.keyboard('{Control>}z{/Control}');
    expect(text()).toBe('one three');
  });

  it('offers to paste again as text, until the user types or leaves', async () => {
    const { root, select, body, text } = await renderEditor('<div>ab</div>');
    select('a', 'end');
    // The plain text is only a space, so the 'bold' expected after the click must come from the
    // words of the HTML.
    await putOnClipboard({ 'text/html': '<b>bold</b>', 'text/plain': ' ' });
    await userEvent.paste();
    await button('Text only').click();
    expect([text(), body().querySelector('b')]).toEqual(['aboldb', null]);

    await userEvent.paste();
    await expect.element(button('Text only')).toBeVisible();
    await userEvent.keyboard('x');
    await expect.element(button('Text only')).not.toBeInTheDocument();

    // Only setTimeout is faked. The animation frames awaited below have to go on running.
    vi.useFakeTimers({ toFake: ['setTimeout'] });
    onTestFinished(() => void vi.useRealTimers());
    await userEvent.paste();
    // From the left: 'a', 'bold' pasted as text, 'bold' pasted again, the typed 'x', the latest
    // 'bold', and 'b'.
    await expect.poll(text).toBe('aboldboldxboldb');
    root.blur();
    vi.runAllTimers();
    // Two frames give the page time to render without the button before its absence is checked.
    await new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve)));
    expect(button('Text only').query()).toBeNull();
  });

  it('is waited for by a send that follows at once', async () => {
    const { handle, root, text } = await renderEditor('');
    handle.focus();
    await putOnClipboard({ 'text/plain': 'pasted' });
    const sent = Promise.withResolvers<string>();
    // Asks during the paste event itself, when the text may not be in yet. The text is read only
    // after the wait, so it must already have the pasted words.
    root.addEventListener('paste', () =>
      sent.resolve(handle.waitForPendingImageUpload().then(text)),
    );
    await userEvent.paste();
    expect(await sent.promise).toBe('pasted');
  });

  it('keeps a mention as a unit, and readable in plain text', async () => {
    const { handle, body } = await renderEditor(`<div>Hi ${mention}!</div>`);
    handle.focus();
    await userEvent.keyboard('{Control>}a{/Control}');
    await userEvent.copy();
    expect((await readClipboard()).text).toBe('Hi @Ada!');
    // Drops the selection and puts the caret at the end. Otherwise the paste would replace the
    // first mention and leave one instead of two.
    await userEvent.keyboard('{End}');
    await userEvent.paste();
    await expect
      .poll(() => body().querySelectorAll('input.__tervix_at_block_[value="@Ada"]').length)
      .toBe(2);
  });
});

describe('whole lines', () => {
  // From the start of a line, each press also takes in the end of that line, so the clipboard gets
  // whole lines.
  const down = (lines: number) => `{Shift>}{ArrowDown>${lines}/}{/Shift}`;
  // Pasted at the start of 'one', the cut 'two' stays a line of its own and the typed 'x' lands in
  // front of 'one'. At the end of 'four', the first line joins it, and the last line end adds no
  // empty line: 'fourtwo', then 'threex'.
  it.each([
    ['moved in front of another', 'cut', 1, 'one', 'start', 'two|xone|three|four'],
    ['moved in front of others', 'cut', 2, 'one', 'start', 'two|three|xone|four'],
    ['moved behind another', 'cut', 2, 'four', 'end', 'one|fourtwo|threex'],
    ['repeated', 'copy', 2, 'two', 'start', 'one|two|three|xtwo|three|four'],
    ['copied into another', 'copy', 1, 'four', 'start', 'one|two|three|twoxfour'],
  ] as const)('stay lines when they are %s', async (_, action, count, place, side, expected) => {
    const lines = ['one', 'two', 'three', 'four'].map((text) => `<div>${text}</div>`);
    const { select, body, text } = await renderEditor(lines.join(''));
    select('two', 'start');
    await userEvent.keyboard(down(count));
    await userEvent[action]();
    select(place, side);
    const before = text();
    await userEvent.paste();
    await expect.poll(text).not.toBe(before);
    await userEvent.keyboard('x');
    const pasted = [...body().children].map(({ textContent }) => textContent);
    expect(pasted.join('|')).toBe(expected);
  });
});

describe('a line selected by', () => {
  const lines = ['one', 'two', 'three'].map((text) => `<div>${text}</div>`).join('');
  // Puts back only the plain text of the clipboard, so the paste has to find the lines without any
  // HTML.
  const pasteText = async () => {
    const { text } = await readClipboard();
    await putOnClipboard({ 'text/plain': text });
    await userEvent.paste();
  };
  // The three ways differ in whether the line's end belongs to the selection. Shift and End take
  // only the words, so Backspace leaves an empty line: 'one||three'. Shift and ArrowDown take the
  // end too, so a typed 'x' joins the next line: 'one|xthree'. Three clicks remove the line on
  // Backspace, yet typing keeps 'x' on a line of its own.
  it.each([
    {
      by: 'three clicks',
      expected: {
        type: 'one|x|three',
        Backspace: 'one|three',
        Delete: 'one|three',
        Enter: 'one||three',
        move: 'two|one|three',
        'move as text': 'two|one|three',
        'move into a line': 'one|ttwohree',
        'paste over': 'one|new|three',
      },
    },
    {
      by: '{Shift>}{ArrowDown}{/Shift}',
      expected: {
        type: 'one|xthree',
        Backspace: 'one|three',
        Delete: 'one|three',
        Enter: 'one||three',
        move: 'two|one|three',
        'move as text': 'two|one|three',
        'move into a line': 'one|ttwohree',
        'paste over': 'one|newthree',
      },
    },
    {
      by: '{Shift>}{End}{/Shift}',
      expected: {
        type: 'one|x|three',
        Backspace: 'one||three',
        Delete: 'one||three',
        Enter: 'one|||three',
        move: 'twoone||three',
        'move as text': 'twoone||three',
        'move into a line': 'one||ttwohree',
        'paste over': 'one|new|three',
      },
    },
  ])('$by can be replaced, deleted and moved', async ({ by, expected }) => {
    const { handle, element, select, body } = await renderEditor('');
    const readLines = () => [...body().children].map(({ textContent }) => textContent).join('|');
    // Cuts the selected line and pastes it in front of the given text. For 'hree' that is inside
    // 'three', so the moved word splits it into 'ttwohree'.
    const move = async (to: string, paste: () => Promise<void>) => {
      await userEvent.cut();
      select(to, 'start');
      await paste();
    };
    const actions: Record<keyof typeof expected, () => Promise<void>> = {
      type: () => userEvent.keyboard('x'),
      Backspace: () => userEvent.keyboard('{Backspace}'),
      Delete: () => userEvent.keyboard('{Delete}'),
      Enter: () => userEvent.keyboard('{Enter}'),
      move: () => move('one', userEvent.paste),
      'move as text': () => move('one', pasteText),
      'move into a line': () => move('hree', pasteText),
      'paste over': async () => {
        await putOnClipboard({ 'text/plain': 'new' });
        await userEvent.paste();
      },
    };
    for (const [name, act] of Object.entries(actions)) {
      // Each action starts from the same three lines, so no result depends on the one before.
      handle.setContent(lines);
      select('two', 'start');
      if (by === 'three clicks') await userEvent.tripleClick(element('div', 1));
      else await userEvent.keyboard(by);
      await act();
      await expect.poll(readLines, { message: name }).toBe(expected[name as keyof typeof expected]);
    }
  });
});

// A line end at the end of the text closes its line. In front of 'one' it keeps 'two' apart;
// behind 'one' it adds no empty line, which gives 'onetwox'. A second line end is an empty line of
// its own and has to stay.
it.each([
  ['two\r\n', 'start', 'two|xone'],
  ['two\r\n', 'end', 'onetwox'],
  ['two\nthree\n', 'start', 'two|three|xone'],
  ['two\n\n', 'start', 'two||xone'],
] as const)(
  'pastes the lines of plain text as they are: %j at the %s',
  async (plain, side, expected) => {
    const { select, body, html } = await renderEditor('<div>one</div>');
    const before = html();
    select('one', side);
    await putOnClipboard({ 'text/plain': plain });
    await userEvent.paste();
    await expect.poll(html).not.toBe(before);
    await userEvent.keyboard('x');
    expect([...body().children].map(({ textContent }) => textContent).join('|')).toBe(expected);
  },
);

// Two forms of one copied line: plain text with a line end, and HTML with the line break that some
// browsers add behind a copied block. Both must leave the caret on a new line, or '4712' would
// join '4711'.
it.each([
  (text: string) => ({ 'text/plain': `${text}\n` }),
  (text: string) => ({
    'text/html': `<div>${text}</div><br class="Apple-interchange-newline">`,
    'text/plain': 'unused',
  }),
])('keeps lines apart that are copied and pasted one by one: %s', async (copy) => {
  const { select, body } = await renderEditor('<div>0</div><div>end</div>');
  select('0');
  // Leaves an empty first line with the caret in it, which the first paste fills.
  await userEvent.keyboard('{Backspace}');
  for (const [index, text] of ['4711', '4712'].entries()) {
    await putOnClipboard(copy(text));
    await userEvent.paste();
    await expect.poll(() => body().children[index]?.textContent).toBe(text);
  }
});

it('fills a table cell with a copied line, without an empty one', async () => {
  const { select, root } = await renderEditor('<table><tr><td>0</td><td>end</td></tr></table>');
  select('0');
  await userEvent.keyboard('{Backspace}');
  await putOnClipboard({ 'text/plain': '4711\n' });
  await userEvent.paste();
  const cell = () => root.querySelector('td');
  await expect.poll(() => cell()?.textContent).toBe('4711');
  // One wrapper or one line break is allowed. Two would mean an empty line below the number.
  expect(cell()?.querySelectorAll('div, p, br').length).toBeLessThan(2);
});

// The counterpart to the tests above: a line break is kept when it is all there is, or when text
// follows it within the same block, even if it has the class that marks a break at the end of a
// copy.
it.each([
  ['a line break alone', { 'text/plain': '\n' }, 'a\nb'],
  [
    'those within a mail',
    { 'text/html': '<div>1<br class="Apple-interchange-newline">2</div>', 'text/plain': 'unused' },
    'a1\n2b',
  ],
])('keeps pasted line breaks: %s', async (_, content, expected) => {
  const { select, root } = await renderEditor('<div>ab</div>');
  select('a', 'end');
  await putOnClipboard(content);
  await userEvent.paste();
  // biome-ignore lint/performance/useDomNodeTextContent: with its line breaks.
  await expect.poll(() => root.innerText).toBe(expected);
});

it('copies the rows of a table as lines of plain text, with tabs between their cells', async () => {
  const row = (...cells: string[]) =>
    `<tr>${cells.map((cell) => `<td>${cell}</td>`).join('')}</tr>`;
  // The second cell has two lines and the last one is empty. In plain text the second line, '13',
  // starts without a tab, and the empty cell still leaves the tab in front of it: 'South\t'.
  const table = `<table>${row('North', '<div>12</div><div>13</div>')}${row('South', '')}</table>`;
  const { handle } = await renderEditor(`<div>Figures:</div>${table}<div>Ada</div>`);
  handle.focus();
  await userEvent.keyboard('{Control>}a{/Control}');
  await userEvent.copy();
  const lines = ['Figures:', 'North\t12', '13', 'South\t', 'Ada'];
  expect((await readClipboard()).text.split('\r\n')).toEqual(lines);
});

it('gives other programs the colors of the mail, and none of the dark theme', async () => {
  const content = '<div>Berth <span style="color: rgb(192, 0, 0)">12</span> is free</div>';
  const { root, editor } = await renderEditor(content, { isDark: true });
  const [line] = root.children;
  const range = document.createRange();
  range.selectNodeContents(line ?? root);
  editor.focus();
  editor.setDOMSelection({ type: 'range', range, isReverted: false });
  await userEvent.copy();
  const copied = (await readClipboard()).html;

  let dragged = '';
  const read = ({ dataTransfer }: DragEvent) => {
    dragged = dataTransfer?.getData('text/html') ?? '';
  };
  // On the window, so that it reads the data after the handlers further down have written theirs.
  window.addEventListener('dragstart', read, { once: true });
  const { x, y } = range.getBoundingClientRect();
  const start = { x: x + 5, y: y + 5 };
  await (await startDrag(start))?.drop(start);
  // Dragging and copying are checked alike, since both hand the content to other programs.
  for (const html of [dragged, copied]) {
    const { body } = new DOMParser().parseFromString(html, 'text/html');
    expect(body.textContent).toBe('Berth 12 is free');
    const colors = [...body.querySelectorAll<HTMLElement>('*')].map(({ style }) => style.color);
    // Exactly one element may have a colour, and it has to be the red of the mail. A text colour
    // added for the dark theme would be a second entry.
    expect(colors.filter(Boolean)).toEqual(['rgb(192, 0, 0)']);
  }
});

describe('cutting a picture', () => {
  // Starts a cut of a line with a picture and a mention and returns while it is pending. The cut
  // can't finish before the test resolves image, which stands for reading the picture's data.
  async function cutAll() {
    const { url } = await createPicture();
    const image = Promise.withResolvers<EitherResult<string>>();
    const write = vi.fn(async (_token: string, _html: string, _text: string) => ok());
    const onImageCopyError = vi.fn();
    const host = { begin: async () => ok('token'), readImage: () => image.promise, write };
    const picture = `<img src="${url}" data-paste-uploaded="1">`;
    const editor = await renderEditor(`<div>keep</div><div>a${picture}b${mention}</div>`, {
      copyEditorImages: createCopyEditorImages(host),
      onImageCopyError,
    });
    editor.select('a', 'start');
    // Takes in 'a', the picture, 'b' and the mention, but not the line 'keep'.
    await userEvent.keyboard('{Shift>}{End}{/Shift}');
    await userEvent.cut();
    const errors = () => onImageCopyError.mock.calls.map(([error]) => error.code);
    return { ...editor, image, write, errors };
  }
  const data = 'data:image/png;base64,AAAA';

  it('deletes only after the clipboard has it, which a send waits for', async () => {
    const { text, handle, image, write } = await cutAll();
    // Called before the picture is there, as by a send right after the cut. The content must still
    // be whole at this point.
    const waited = handle.waitForPendingCut();
    expect(text()).toBe('keepab');
    image.resolve(ok(data));
    expect(await waited).toBe(true);
    // The clipboard gets the picture as data instead of its address. In the plain text a space is
    // left where the picture was, and the mention is written out.
    expect(write).toHaveBeenCalledWith(
      'token',
      expect.stringContaining(`src="${data}"`),
      'a b@Ada',
    );
    // The copy needs an upload of its own.
    expect(write.mock.calls[0]?.[1]).not.toContain('data-paste');
    expect(text()).toBe('keep');
    // One step has to bring back everything that the cut deleted.
    await button('Undo').click();
    expect(text()).toBe('keepab');
  });

  // A finished upload changes the picture's address, and with it the HTML that the cut compares.
  // Since the user pressed nothing, the cut has to go on with the renewed picture. The single
  // write shows that an overtaken run doesn't reach the clipboard.
  it('goes on when the upload of the picture ends meanwhile, or another editor warms up', async () => {
    const { text, handle, image, write, updateImages } = await cutAll();
    await warmUpEditor('');
    const { url } = await createPicture(80);
    await updateImages(
      () => true,
      (picture) => {
        picture.src = url;
      },
    );
    image.resolve(ok(data));
    expect(await handle.waitForPendingCut()).toBe(true);
    expect([text(), write.mock.calls.length]).toEqual(['keep', 1]);
  });

  // Each case has what happens meanwhile, how the reading of the picture ends, and the error code
  // to report. In the first two the data arrives well, but the cut must fail all the same, because
  // the user has gone on to something else.
  it.each([
    ['the user moves on', () => userEvent.keyboard('{End}x'), ok(data), 'EDITOR_COPY_SUPERSEDED'],
    [
      'the source view opens',
      () => button('HTML source').click(),
      ok(data),
      'EDITOR_COPY_SUPERSEDED',
    ],
    ['it is too large', async () => undefined, err({ code: 'TOO_LARGE', reason: '' }), 'TOO_LARGE'],
  ])(
    'keeps the content, stops the send and reports once when %s',
    async (_name, act, result, code) => {
      const { body, handle, image, write, errors } = await cutAll();
      await act();
      // The wait begins after the act and before the data arrives. An overtaken cut tells the user
      // why the send stops only because something waits for it.
      const waited = handle.waitForPendingCut();
      image.resolve(result);
      expect(await waited).toBe(false);
      // Compares the whole list, so a second report of the same failure would show.
      expect(errors()).toEqual([code]);
      expect(write).not.toHaveBeenCalled();
      expect(body().querySelector('img')).not.toBeNull();
      // The failed cut is no longer pending, so it stops just the send that waited for it and the
      // next one can go ahead.
      expect(await handle.waitForPendingCut()).toBe(true);
    },
  );
});
