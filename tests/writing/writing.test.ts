import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { createBody } from './createBody.ts';
import { createRandom } from './random.ts';
import { createSession, runSession } from './runSession.ts';
import { startWriting } from './startWriting.ts';
import type { Step } from './steps.ts';

let browser: Awaited<ReturnType<typeof startWriting>>;
let page: Page;
beforeAll(async () => {
  // Otherwise the bundler would mix development code into the page.
  vi.stubEnv('NODE_ENV', 'production');
  browser = await startWriting();
  page = await browser.newPage();
});
afterAll(() => browser[Symbol.asyncDispose]());

const seeds = (from: number, count: number) => Array.from({ length: count }, (_, at) => from + at);

it('opens and sends any body with its text, order and parts', async () => {
  for (const seed of seeds(1, 30)) {
    const blocks = createBody(createRandom(seed), 3);
    const failure = await runSession(page, { blocks, steps: [{ kind: 'reopen' }] });
    expect(failure?.report, `seed ${seed}: ${failure?.problem}`).toBeUndefined();
  }
});

it('loses, doubles and moves nothing while somebody writes', async () => {
  for (const seed of seeds(1, 6)) {
    const failure = await runSession(page, createSession(seed, 25));
    expect(failure?.report, `seed ${seed}: ${failure?.problem}`).toBeUndefined();
  }
});

const mention =
  '<input type="button" class="__tervix_at_block_" title="ida@example.test" value="@Ida">';
const picture =
  '<img alt="" width="24" height="24" src="data:image/gif;base64,R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7">';
const press = (keys: string): Step => ({ kind: 'press', keys });
const choose = (button: string, option?: string): Step => ({
  kind: 'choose',
  button,
  ...(option && { option }),
});

it.each<[string, string[], Step[]]>([
  [
    'lines that are dropped beside themselves',
    ['<div>one two</div><div>three four</div>'],
    [
      { kind: 'select', from: 0.2, to: 0.6 },
      { kind: 'drag', to: 0.8 },
    ],
  ],
  [
    'the line into which a word is dropped',
    ['<div>one two three</div><blockquote><div>four five</div></blockquote>'],
    [
      { kind: 'select', from: 0.17, to: 0.3 },
      { kind: 'drag', to: 0.8 },
    ],
  ],
  [
    'the space of a word that is dragged to the start of a line',
    ['<div>one</div><div>two three four</div>'],
    [
      { kind: 'select', from: 0.39, to: 0.72 },
      { kind: 'drag', to: 0 },
    ],
  ],
  [
    'a word that is dragged out of a table across other cells',
    [
      '<table border="1"><tbody><tr><td>one two</td><td>three</td></tr><tr><td>four</td><td>five</td></tr></tbody></table><div>six seven</div>',
    ],
    [
      { kind: 'select', from: 0.12, to: 0.21 },
      { kind: 'drag', to: 0.9 },
    ],
  ],
  [
    'a mention whose line changes from one list into another',
    [`<ul><li>${mention}&nbsp;one</li><li>two</li></ul>`],
    [press('Backspace'), choose('Numbered list')],
  ],
  [
    'a horizontal line whose formatting is cleared',
    ['<div>one</div><blockquote><div>two</div><hr><div>three</div></blockquote>'],
    [press('Control+a'), choose('Clear formatting')],
  ],
  [
    'a horizontal line in selected cells whose formatting is cleared',
    ['<table border="1"><tbody><tr><td>one<hr></td></tr><tr><td>two</td></tr></tbody></table>'],
    [{ kind: 'select', from: 0.05, to: 0.9 }, choose('Clear formatting')],
  ],
  [
    'what is typed over a table that Shift+Home selects from behind it',
    ['<div>one</div><table border="1"><tbody><tr><td>two</td><td>three</td></tr></tbody></table>'],
    [...['Control+End', 'Shift+Home'].map(press), { kind: 'type', text: 'x' }],
  ],
  [
    'the spaces of Tab in a new list',
    ['<div>one</div>'],
    [press('Tab'), choose('Numbered list'), choose('Numbered list')],
  ],
  [
    'the selected words at Tab',
    ['<div>one two</div>'],
    [press('Shift+Control+ArrowRight'), press('Tab'), press('Shift+Tab')],
  ],
  [
    'the selected words of a list in the last cell at Tab',
    [
      '<table border="1"><tbody><tr><td>one</td><td><ul><li>two three four</li></ul></td></tr></tbody></table>',
    ],
    [{ kind: 'select', from: 0.45, to: 0.7 }, press('Tab')],
  ],
  [
    'the cells behind one that ends with a horizontal line',
    [
      '<table border="1"><tbody><tr><td>one</td><td>two<hr></td><td>three</td></tr></tbody></table>',
    ],
    [press('Tab'), { kind: 'type', text: 'x' }],
  ],
  [
    'what is typed into the table of a list item with another style',
    ['<ul><li>one</li></ul>'],
    [
      ...[choose('Table', '2 × 2 table'), choose('Numbering style', 'Uppercase Roman numerals')],
      ...[{ kind: 'type', text: 'x' } as const, { kind: 'click', at: 1 } as const, choose('Quote')],
    ],
  ],
  [
    'the letters of a partly bold word that becomes a link',
    ['<div>un<b>believ</b>able</div>'],
    [...Array.from({ length: 4 }, () => press('ArrowRight')), { kind: 'link' }],
  ],
  [
    'a list item that is joined to the one above',
    ['<ul><li>one</li><li>two</li></ul>'],
    [...['ArrowDown', 'Home', 'Backspace', 'ArrowRight'].map(press), choose('Quote')],
  ],
  [
    'the first words of a line that were selected before undo and redo',
    ['<div>one, two three</div>'],
    [
      ...[press('Shift+Control+ArrowRight'), choose('Bold'), { kind: 'undoAndRedo' } as const],
      ...[{ kind: 'click', at: 0.5 } as const, press('Enter')],
    ],
  ],
  [
    'the space behind a first word that is replaced',
    ['<div>one two</div>'],
    [...['Shift+Control+ArrowRight', 'Backspace'].map(press), { kind: 'type', text: 'x' }],
  ],
  [
    'the space before a word that is cut and pasted',
    ['<div>one two three</div>'],
    ['Control+ArrowRight', 'Shift+Control+ArrowRight', 'Control+x', 'Control+v'].map(press),
  ],
  [
    'both spaces between bold and other text',
    ['<div>one&nbsp;<b> two&nbsp;</b> three</div>'],
    [press('End'), { kind: 'breakAndJoin' }, press('Enter')],
  ],
  [
    'selected lines with links, when all of them become a link',
    [
      '<div>one <a href="https://example.test/1">two</a></div>',
      '<div>three <a href="https://example.test/2">four</a></div>',
    ],
    [press('Control+a'), { kind: 'link' }],
  ],
  [
    'a horizontal line behind selected text that an emoji replaces',
    ['<div>one two</div><hr><div>three</div>'],
    [...['End', 'Shift+ArrowDown'].map(press), { kind: 'type', text: '🎉' }],
  ],
  [
    'an emoji in place of selected cells',
    [
      '<div>zero</div><table border="1"><tbody><tr><td>one two</td><td>three</td></tr><tr><td>four</td><td>five</td></tr></tbody></table>',
    ],
    [
      ...[{ kind: 'select', from: 0.3, to: 0.6 } as const, choose('Emoji', '🎉')],
      ...['Control+Home', 'Enter'].map(press),
    ],
  ],
  [
    'an emoji where it is inserted after cells were deleted',
    [
      '<ul><li>one two</li></ul><table border="1"><tbody><tr><td>three</td><td>four</td></tr><tr><td>five</td><td>six</td></tr></tbody></table><div>seven</div>',
    ],
    [
      ...[{ kind: 'select', from: 0.13, to: 0.6 } as const, press('Backspace')],
      ...[{ kind: 'click', at: 1 } as const, choose('Emoji', '🎉')],
    ],
  ],
  [
    'lines that are dropped in front of a mention',
    [`<div>one two</div><div>three four</div><div>${mention} five</div>`],
    [
      { kind: 'select', from: 0.1, to: 0.5 },
      { kind: 'drag', to: 0.8 },
    ],
  ],
  [
    'a horizontal line that is moved into a new table',
    ['<hr><div><i>one</i>two</div>'],
    [press('Shift+Control+ArrowRight'), choose('Table', '2 × 2 table'), press('Delete')],
  ],
  [
    'a clicked picture, when an input method writes',
    [`<div>one ${picture}</div>`],
    [
      { kind: 'click', at: 0.8 },
      { kind: 'type', text: 'é' },
    ],
  ],
  [
    'the cells beside a deleted column',
    [
      '<table border="1"><tbody><tr><td>one</td><td>two</td></tr><tr><td>three</td><td>four</td></tr></tbody></table>',
    ],
    [{ kind: 'select', from: 0.05, to: 0.5 }, press('Backspace')],
  ],
  [
    'the table whose cells are all replaced',
    ['<table border="1"><tbody><tr><td>one</td><td>two</td></tr></tbody></table>'],
    [
      { kind: 'select', from: 0.15, to: 0.7 },
      { kind: 'type', text: 'x' },
    ],
  ],
  [
    'the place of words with which a table at the start begins',
    ['<table border="1"><tbody><tr><td>one two</td><td>three</td></tr></tbody></table>'],
    [press('Shift+Control+ArrowRight'), { kind: 'type', text: 'x' }],
  ],
  [
    'what is typed in front of a table at the start, after Shift and an arrow have selected nothing',
    ['<table border="1"><tbody><tr><td>one two</td></tr></tbody></table>'],
    [press('Shift+ArrowRight'), { kind: 'type', text: 'x' }, { kind: 'breakAndJoin' }],
  ],
  [
    'cells that are selected down to the last row',
    [
      '<table border="1"><tbody><tr><td>one</td><td>two</td></tr><tr><td>three</td><td>four</td></tr></tbody></table>',
    ],
    [{ kind: 'click', at: 0.5 }, press('Shift+ArrowDown'), press('Backspace')],
  ],
  [
    'the space before cells that are pasted into a box of a list item',
    ['<ul><li><div style="padding:8px;border:1px solid #ccc"><div>one two</div></div></li></ul>'],
    [
      { kind: 'type', text: 'x ' },
      { kind: 'pasteFrom', program: 'spreadsheet' },
    ],
  ],
  [
    'the line into which words of a paragraph are pasted',
    ['<p>one two three</p>', '<h2>four five</h2>'],
    [
      ...['Control+ArrowRight', 'Shift+Control+ArrowRight', 'Control+c', 'ArrowDown'].map(press),
      press('Control+v'),
    ],
  ],
  [
    'the rest of a line after a command for a selected line break',
    ['<ul><li>one two<br>three</li></ul>'],
    [
      ...[{ kind: 'select', from: 0, to: 0.2 } as const, press('Control+c'), press('End')],
      ...[press('Shift+ArrowRight'), choose('Bulleted list')],
      ...[{ kind: 'click', at: 0.2 } as const, press('Control+v')],
    ],
  ],
  [
    'the words behind a caret at which the format changes, although they are texts of their own',
    ['<div>one<span> </span><span>two</span> three</div>'],
    [press('ArrowRight'), choose('Bold'), { kind: 'type', text: 'x' }],
  ],
  [
    'the space with which copied lines begin',
    ['<div>one two</div><div>three</div>'],
    [
      ...[{ kind: 'select', from: 0.22, to: 0.75 } as const, press('Control+c')],
      ...['Control+End', 'Control+v'].map(press),
    ],
  ],
  [
    'a horizontal line behind a cut line break',
    ['<div>one</div><hr>'],
    ['End', 'Shift+ArrowRight', 'Control+x'].map(press),
  ],
  [
    'only what is not selected, when a horizontal line is cut alone',
    ['<blockquote><hr></blockquote><div>one two</div>'],
    ['Shift+Control+ArrowRight', 'Control+x'].map(press),
  ],
  [
    'a table below the selected start of a line',
    [
      '<div>one two three</div><blockquote style="margin:0 0 0 8px"><table border="1"><tbody><tr><td>four</td><td>five</td></tr></tbody></table></blockquote>',
    ],
    [{ kind: 'select', from: 0, to: 0.3 }],
  ],
  [
    'the place of the caret when only a line break is dragged',
    ['<ul><li>one two<ul><li>three</li></ul></li><li>four</li></ul>'],
    [
      ...['Control+ArrowRight', 'Enter', 'Shift+ArrowLeft'].map(press),
      ...[{ kind: 'drag', to: 0.9 } as const, choose('Emoji', '🎉')],
    ],
  ],
  [
    'the place of the caret when only the line break behind a table is dragged into it',
    [],
    [
      { kind: 'pasteFrom', program: 'spreadsheet' },
      ...['ArrowUp', 'End', 'Shift+Control+ArrowRight'].map(press),
      { kind: 'drag', to: 0.09 },
      { kind: 'type', text: 'x' },
    ],
  ],
  [
    'a line with the spaces of Tab between a table and the caret',
    ['<table border="1"><tbody><tr><td>one</td></tr></tbody></table><div>two</div>'],
    [{ kind: 'click', at: 0.57 }, press('Tab'), { kind: 'breakAndJoin' }],
  ],
  [
    'a line typed between another and a horizontal line',
    ['<div>one</div><hr>'],
    [
      ...[press('End'), press('ArrowRight'), { kind: 'type', text: 'two' } as const],
      ...[press('ArrowUp'), press('Shift+Home'), { kind: 'type', text: 'x' } as const],
    ],
  ],
  [
    'only the white space that shows of received text',
    [
      '<p><b>one </b> <i>two</i>\n</p>',
      '<p>three<br>\n<b>four\nfive</b>\n</p>',
      '<p>six<span style="white-space:pre-wrap">  seven\n eight</span>\n</p>',
    ],
    [
      ...['Control+End', 'Enter'].map(press),
      ...[{ kind: 'type', text: 'x' } as const, { kind: 'click', at: 0.45 } as const],
      ...['Home', 'Enter', 'End', 'Control+ArrowLeft', 'Enter'].map(press),
    ],
  ],
  [
    'what is in a list, but in none of its items',
    ['<ol><li>one</li><br><font color="red"><li>two</li></font>three<p>four</p></ol>'],
    [{ kind: 'reopen' }],
  ],
  [
    'a picture in a paragraph, after words were dropped elsewhere',
    ['<div>one two three</div>', '<p>four five</p>'],
    [
      ...[{ kind: 'select', from: 0, to: 0.15 } as const, { kind: 'drag', to: 0.3 } as const],
      ...[{ kind: 'click', at: 0.8 } as const, { kind: 'picture' } as const],
    ],
  ],
  [
    'the space behind a word that was dragged to the end of a line, when somebody pastes elsewhere',
    ['<div>one</div><div>two three four</div>'],
    [
      ...[{ kind: 'select', from: 0.44, to: 0.78 } as const, { kind: 'drag', to: 0.17 } as const],
      ...[{ kind: 'click', at: 1 } as const, { kind: 'pasteFrom', program: 'web page' } as const],
    ],
  ],
  [
    'a pasted paragraph in its own line behind a list',
    ['<ul><li>one</li><li>two three</li></ul>'],
    [
      ...[{ kind: 'click', at: 0.5 } as const, { kind: 'pasteFrom', program: 'web page' } as const],
      ...[{ kind: 'click', at: 0.4 } as const, press('Control+v'), press('Backspace')],
      { kind: 'type', text: 'x ' },
    ],
  ],
  [
    'selected lines with a picture and line breaks, when they become a link',
    ['<div>one\ntwo</div>', `<div>three ${picture} four</div>`, '<div>five</div>'],
    [{ kind: 'select', from: 0.1, to: 0.9 }, { kind: 'link' }],
  ],
  [
    'the place of the caret at redo, after somebody has also written the subject',
    [],
    [
      ...[{ kind: 'type', text: 'one two' } as const, { kind: 'visitSubject', at: 0.2 } as const],
      ...['Control+z', 'Control+y'].map(press),
    ],
  ],
  [
    'what was deleted after an undo, at redo',
    ['<div>one two</div>'],
    [
      ...[choose('Bulleted list'), press('Control+z'), press('End'), press('Backspace')],
      press('Control+y'),
    ],
  ],
  [
    'the list in a quote of a list item that is indented',
    [
      '<ul><li><blockquote><ul><li>one two</li></ul><p>three</p></blockquote></li><li>four</li></ul>',
    ],
    [press('Control+a'), press('Tab')],
  ],
  [
    'a horizontal line in the list of such a quote',
    ['<ul><li><blockquote>one<ul><li><hr></li></ul></blockquote></li></ul>', '<div>two</div>'],
    ['Control+a', 'Tab', 'Shift+Tab'].map(press),
  ],
  [
    'the line below the spaces of Tab in an empty line, when only the line break between them is deleted',
    ['<div><br></div><div><b>one</b></div>'],
    ['Tab', 'Shift+ArrowRight', 'Delete'].map(press),
  ],
  [
    'a table below the spaces of Tab in an empty line, at Delete',
    ['<div><br></div><table border="1"><tbody><tr><td>one</td></tr></tbody></table>'],
    ['Tab', 'Delete'].map(press),
  ],
  [
    'the place of the caret when somebody only looks at the HTML source',
    ['<div>one two</div>'],
    [
      ...[press('End'), choose('Emoji', '🎉'), press('Control+z'), { kind: 'source' } as const],
      ...['Control+y', 'Control+z'].map(press),
    ],
  ],
  [
    'the line above a table in a quote, at Backspace behind Shift+Tab in the first cell',
    ['<blockquote>one two</blockquote>'],
    [press('End'), choose('Table', '2 × 2 table'), press('Shift+Tab'), press('Backspace')],
  ],
  [
    'the spaces of Tab behind a line break, when that line becomes a list item',
    ['<blockquote>one<br>two</blockquote>'],
    [...['ArrowDown', 'Tab'].map(press), choose('Numbering style', 'Uppercase Roman numerals')],
  ],
  [
    'a space that is dragged beside another',
    ['<div>one two\nthree</div>'],
    [
      { kind: 'select', from: 0.54, to: 0.62 },
      { kind: 'drag', to: 0.3 },
    ],
  ],
  ...['Backspace', 'Control+Delete', 'Control+x', 'Enter'].map(
    (key): [string, string[], Step[]] => [
      `only what isn't selected from a cell to below the table, at ${key}`,
      [
        '<div>one</div><table border="1"><tbody><tr><td>two</td><td>three</td></tr><tr><td>four</td><td>five</td></tr></tbody></table><div>six seven</div>',
      ],
      [{ kind: 'select', from: 0.85, to: 0.2 }, press(key)],
    ],
  ),
  [
    'only what is behind a cell that was selected by mouse up to a picture above the table',
    [],
    [
      { kind: 'picture' },
      { kind: 'pasteFrom', program: 'spreadsheet' },
      { kind: 'click', at: 0.6 },
      press('Shift'),
      { kind: 'select', from: 0.6, to: 0 },
      press('Control+x'),
    ],
  ],
  [
    'the selected part of a link, when somebody only looks at its address',
    ['<div>one <a href="https://example.test/1">two three</a></div>'],
    [
      { kind: 'select', from: 0.65, to: 0.35 },
      { kind: 'look', button: 'Link', closeBy: 'button' },
      press('Shift+ArrowLeft'),
      { kind: 'look', button: 'Link', closeBy: 'Escape' },
    ],
  ],
  [
    'the caret in a word, when somebody looks at Link and writes into the subject',
    ['<div>one two</div>'],
    [
      { kind: 'click', at: 0.7 },
      { kind: 'look', button: 'Link', closeBy: 'subject' },
    ],
  ],
  [
    'all that is selected, when somebody looks at Link',
    [
      '<table border="1"><tbody><tr><td>one</td></tr></tbody></table>',
      '<div>two <a href="https://example.test/1">three</a> four</div>',
    ],
    [
      ...[press('Control+a'), { kind: 'look', button: 'Link', closeBy: 'subject' } as const],
      ...[press('Control+x'), { kind: 'type', text: 'x' } as const],
    ],
  ],
  [
    'all of a line with a link that is selected, when somebody looks at Link',
    ['<div>one <a href="https://example.test/1">two</a> three</div>'],
    [
      ...[press('Control+a'), { kind: 'look', button: 'Link', closeBy: 'Escape' } as const],
      { kind: 'type', text: 'x' },
    ],
  ],
  [
    'a clicked picture selected, when somebody looks at a panel',
    [`<div>one ${picture} two</div>`],
    [
      { kind: 'click', at: 0.44 },
      { kind: 'look', button: 'Font', closeBy: 'Escape' },
    ],
  ],
  [
    'the place of the caret at redo, after somebody has also clicked a picture',
    [`<div>one two</div><div>three ${picture} four</div>`],
    [
      ...[press('End'), press('Backspace'), { kind: 'click', at: 0.68 } as const],
      ...['Control+z', 'Control+y'].map(press),
    ],
  ],
  [
    'the place of the caret where Delete has removed a horizontal line',
    ['<blockquote><h2>one</h2><hr></blockquote><div>two</div>'],
    [...['End', 'ArrowRight', 'Delete'].map(press), { kind: 'type', text: 'x' }],
  ],
])('keeps %s', async (_, blocks, steps) => {
  const failure = await runSession(page, { blocks, steps });
  expect(failure?.report).toBeUndefined();
});
