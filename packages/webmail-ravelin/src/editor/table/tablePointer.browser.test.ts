/*
 * Drives an editor in an iframe with mouse and keyboard input, and checks how cells are selected,
 * resized, emptied and merged. `setUp` makes the editor and finds its table, `at` turns a place in
 * a cell into a point of the page for the mouse, and `get` and `selected` read the result by the
 * cells' texts. Both hold on to the table found at the start, so checks after an undo query the
 * editor's body again. Handles, menus and dialogs are looked up in the outer document, and polled
 * for where they can appear late.
 */
import { haveClipboardAlone } from 'corvane-component/testing';
import { mouse, pointIn, type ScreenPoint } from 'corvane-testing/device';
import { describe, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { EDITOR_WRAP_CLASS } from '../dom/domHelper.ts';
import { createTestEditor } from '../testing/createTestEditor.ts';
import type { Editor } from '../types.ts';

import '../../styles/index.css';

const style = 'border: 1px solid; padding: 3px 8px; width: 82px; height: 24px';

/** Cells named by their column and row, such as `b1`. */
function createTable(rows: number, cols: number): string {
  // Rows count from 1, so row 2 of three columns gives a2, b2 and c2. There are letters for eight
  // columns at most.
  const cells = (row: number) =>
    [...'abcdefgh'.slice(0, cols)].map((col) => `<td style="${style}">${col}${row}</td>`).join('');
  const lines = Array.from({ length: rows }, (_, n) => `<tr>${cells(n + 1)}</tr>`);
  return `<p>text</p><table style="border-collapse: collapse">${lines.join('')}</table><p><br></p>`;
}

function setUp(html = createTable(3, 3)) {
  const { editor } = createTestEditor(html);
  editor.el.style.cssText = 'position: relative; width: 600px';
  // The frame has no border because `at` adds just the frame's outer corner to a point inside it.
  // A border would shift each point by its width.
  editor.getIframe().style.cssText = 'width: 600px; height: 400px; border: 0';
  const table = editor.getBody().querySelector('table') as HTMLTableElement;
  // Compares the whole trimmed text as it is now, so a cell is found as `a1!` once that has been
  // typed. A missing cell throws, which lets a successful call serve as a check of the text.
  const get = (text: string) => {
    const cells = [...table.querySelectorAll<HTMLTableCellElement>('td, th')];
    const cell = cells.find(({ textContent }) => textContent.trim() === text);
    if (!cell) throw new Error(`No cell ${text}`);
    return cell;
  };
  // Gives an empty string both when no cells are selected and when the table has no model yet.
  const selected = () =>
    (table.editorTable?.selectedTds ?? []).map((cell) => cell.textContent.trim()).join(' ');
  return { editor, table, get, selected };
}

/** Where a point of the editor's text is in the page. */
function at(editor: Editor, element: Element, across?: number, down?: number): ScreenPoint {
  const frame = editor.getIframe().getBoundingClientRect();
  const { x, y } = pointIn(element, across, down);
  return { x: frame.left + x, y: frame.top + y };
}

/**
 * Moves a point by whole pixels, mostly to land just inside a cell's edge, where a drag means
 * something else than in its middle.
 */
const besides = ({ x, y }: ScreenPoint, dx: number, dy: number) => ({ x: x + dx, y: y + dy });

describe('the pointer', () => {
  test('selects cells, and a click ends that', async () => {
    const { editor, get, selected } = setUp();
    await mouse.drag(at(editor, get('a1')), at(editor, get('b1')), at(editor, get('b2')));
    expect(selected()).toBe('a1 b1 a2 b2');
    expect(editor.selection.hasSelectedRange()).toBe(true);
    // The text selection itself stays collapsed while cells are selected, so `hasSelectedRange`
    // has to know about the cells.
    expect(editor.selection.getRange().collapsed).toBe(true);
    await mouse.click(at(editor, get('c3')));
    expect([selected(), editor.selection.hasSelectedRange()]).toEqual(['', false]);
    expect(editor.selection.getStart()?.closest('td')).toBe(get('c3'));
  });

  test('selects columns and rows from the edges of a table', async () => {
    const { editor, get, selected } = setUp();
    // The drag starts 2 pixels below the top edge of b1 and ends in c2. Row 3 is selected although
    // the pointer never gets there, as whole columns are meant.
    await mouse.drag(
      besides(at(editor, get('b1'), 0.5, 0), 0, 2),
      at(editor, get('b2')),
      at(editor, get('c2')),
    );
    expect(selected()).toBe('b1 c1 b2 c2 b3 c3');
    await mouse.click(besides(at(editor, get('a2'), 0, 0.5), 2, 0));
    expect(selected()).toBe('a2 b2 c2');
  });

  test('moves the border between two columns, and nothing else', async () => {
    const { editor, table, get } = setUp();
    const widths = () => ['a2', 'b2', 'c2'].map((text) => get(text).offsetWidth);
    const [a = 0, b = 0, c = 0] = widths();
    // Compares widths with a tolerance of one pixel.
    const expectWidths = (...expected: number[]) => {
      // Shared borders have half pixels.
      const differences = widths().map((width, n) => Math.abs(width - (expected[n] ?? 0)));
      expect(Math.max(...differences)).toBeLessThanOrEqual(1);
    };
    // The border goes to where the pointer is let go, not as far as the pointer travels: it is
    // taken 2 pixels left of the border and released 28 right of it, so the column grows by 28,
    // not 30.
    const border = at(editor, get('a2'), 1, 0.5);
    // The button stays down until `release` is called, so that the cursor and the content can be
    // checked in the middle of a drag. The line drawn meanwhile must not get into the content.
    const release = await mouse.hold(besides(border, -2, 0), besides(border, 28, 0));
    expect(editor.getBody().style.cursor).toBe('col-resize');
    expect(editor.getContent()).not.toContain('drag_line');
    await release();
    expectWidths(a + 28, b - 28, c);
    const { offsetWidth } = table;

    // A column keeps a part of its width.
    const next = at(editor, get('b1'), 0, 0.5);
    // 400 pixels are more than column a has. It stops shrinking at some width above 25, and the
    // table as a whole stays as wide as before.
    await mouse.drag(besides(next, 2, 0), besides(next, -400, 0));
    expect(get('a1').offsetWidth).toBeGreaterThan(25);
    expect(table.offsetWidth).toBe(offsetWidth);
    // The last column has no neighbour to take width from, so here the table itself grows.
    await mouse.drag(
      besides(at(editor, get('c1'), 1, 0.5), -2, 0),
      besides(at(editor, get('c1'), 1, 0.5), 38, 0),
    );
    expect(table.offsetWidth).toBeGreaterThan(offsetWidth + 36);
    expect(get('c1').offsetWidth).toBeGreaterThan(c + 30);

    // One undo for each of the three drags has to lead back to the first width.
    editor.execCommand('undo');
    editor.execCommand('undo');
    editor.execCommand('undo');
    expect(editor.getBody().querySelector('td')?.offsetWidth).toBe(a);
  });

  test('moves the lower border of a row', async () => {
    const { editor, get } = setUp();
    const { offsetHeight } = get('b1');
    // The top edge of b2 is the lower border of row 1. Row 1 gets 22 pixels higher, and row 2
    // keeps its height instead of giving way.
    const border = at(editor, get('b2'), 0.5, 0);
    await mouse.drag(besides(border, 0, 2), besides(border, 0, 22));
    expect(Math.abs(get('a1').offsetHeight - offsetHeight - 22)).toBeLessThanOrEqual(1);
    expect(get('a2').offsetHeight).toBe(offsetHeight);
  });
});

describe('keys', () => {
  haveClipboardAlone();

  test('select cells, and act on them', async () => {
    const { editor, table, get, selected } = setUp();
    const onCopy = vi.fn();
    editor.getDoc().addEventListener('copy', onCopy);
    await mouse.drag(at(editor, get('a1')), at(editor, get('b1')));
    await userEvent.keyboard('{Shift>}{ArrowDown}{/Shift}');
    expect(selected()).toBe('a1 b1 a2 b2');
    // A letter typed while cells are selected must not replace their text.
    await userEvent.keyboard('x');
    expect(get('a1').isConnected).toBe(true);
    await userEvent.keyboard('{Control>}c{/Control}');
    expect(onCopy).toHaveBeenCalledTimes(1);
    expect(selected()).toBe('a1 b1 a2 b2');

    // An arrow key without Shift ends the selection, and the caret is then in a1, at the end of
    // its text.
    await userEvent.keyboard('{ArrowDown}');
    expect(selected()).toBe('');
    await userEvent.keyboard('!');
    expect(get('a1!').isConnected).toBe(true);

    await mouse.drag(at(editor, get('a1!')), at(editor, get('b1')));
    // Selecting everything replaces the selection of two cells, so the Delete key removes the
    // table itself and not just the text of a1 and b1.
    await userEvent.keyboard('{Control>}a{/Control}{Delete}');
    expect(table.isConnected).toBe(false);
    await userEvent.keyboard('{Control>}z{/Control}');
    expect(editor.getBody().textContent).toContain('b2');
  });
});

describe('the selected cells', () => {
  haveClipboardAlone();

  // Each case has the keys and the number of `copy` events they should cause. Cutting is expected
  // to raise one, while Delete must leave the clipboard alone.
  test.each([
    ['{Delete}', 0],
    ['{Control>}x{/Control}', 1],
  ])('are emptied by %s', async (keys, copies) => {
    const { editor, get } = setUp();
    const onCopy = vi.fn();
    editor.getDoc().addEventListener('copy', onCopy);
    // Picks out the cells' names, a letter and a digit. The paragraph before the table has no
    // digit and so doesn't show up.
    const cells = () => editor.getBody().textContent.match(/\w\d/g)?.join(' ');
    await mouse.drag(at(editor, get('a1')), at(editor, get('b2')));
    await userEvent.keyboard(keys);
    expect(cells()).toBe('c1 c2 a3 b3 c3');
    expect(onCopy).toHaveBeenCalledTimes(copies);
    await userEvent.keyboard('{Control>}z{/Control}');
    expect(cells()).toBe('a1 b1 c1 a2 b2 c2 a3 b3 c3');
  });
});

test('the Tab key goes from cell to cell', async () => {
  const { editor, get } = setUp(createTable(2, 2));
  await mouse.click(at(editor, get('b1')));
  // From b1, two Tabs mark a2 and b2, and two steps back mark b1.
  await userEvent.keyboard('{Tab}!{Tab}!{Shift>}{Tab}{Tab}{/Shift}!');
  expect(editor.getBody().textContent.match(/\w\d!?/g)).toEqual(['a1', 'b1!', 'a2!', 'b2!']);
  // Two Tabs lead from b1 to b2, so `c1` is typed behind `b2!` in the same cell. The next Tab
  // leaves the last cell and adds a row, which takes `c2`. Going back then puts the last mark
  // behind `c1`.
  await userEvent.keyboard('{Tab}{Tab}c1{Tab}c2{Shift>}{Tab}{/Shift}!');
  expect(editor.getBody().textContent.match(/\w\d!?/g)).toEqual([
    'a1',
    'b1!',
    'a2!',
    'b2!',
    'c1!',
    'c2',
  ]);
  // On a busy machine, the typing can be more than one step.
  const countRows = () => editor.getBody().querySelectorAll('tr').length;
  for (let step = 0; step < 8 && countRows() > 2; step += 1) editor.execCommand('undo');
  expect(countRows()).toBe(2);
  await mouse.click(at(editor, editor.getBody().querySelector('td') as Element));
  // There is no cell before the first one, so the focus leaves the editor.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  expect(document.activeElement).not.toBe(editor.getIframe());
});

test('a table from right to left has its next column on the left', async () => {
  const { editor, table, get, selected } = setUp(
    createTable(2, 3).replace('<table ', '<table dir="rtl" '),
  );
  const read = () => [...(table.rows[0]?.cells ?? [])].map((cell) => cell.textContent.trim());
  const widths = () => ['a1', 'b1', 'c1'].map((text) => get(text).offsetWidth);
  const [a = 0, b = 0, c = 0] = widths();
  // The left edge of b1 is its border with c1 here. Moving it 28 pixels to the left widens b and
  // narrows c. Rounded to tens, that is 3 and -3, and half pixels don't matter.
  const border = at(editor, get('b1'), 0, 0.5);
  await mouse.drag(besides(border, 2, 0), besides(border, -28, 0));
  const changes = widths().map((width, n) => Math.round((width - ([a, b, c][n] ?? 0)) / 10));
  expect(changes).toEqual([0, 3, -3]);

  await mouse.click(at(editor, get('b2')));
  await expect.poll(() => document.querySelectorAll('.e_quicktable_h_item').length).toBe(3);
  const handles = [...document.querySelectorAll('.e_quicktable_h_item')];
  // Sorts by place on the screen, as the order in the document needn't be the one seen. The
  // leftmost handle belongs to column c.
  const [leftmost] = handles.toSorted((one, other) => pointIn(one).x - pointIn(other).x);
  await userEvent.click(leftmost as Element);
  expect(selected()).toBe('c1 c2');
  await userEvent.keyboard('{Shift>}{ArrowRight}{/Shift}');
  expect(selected()).toBe('b1 c1 b2 c2');

  await mouse.click(at(editor, get('b1')));
  // Left on the screen is later in the row, so the new cell comes after b1. To the right of b1 is
  // a1, which takes in b1, and the caret has to follow into it.
  editor.execCommand('insertcolleft');
  expect(read()).toEqual(['a1', 'b1', '', 'c1']);
  editor.execCommand('mergeright');
  expect(read()).toEqual(['a1b1', '', 'c1']);
  expect(editor.selection.getStart()?.closest('td')).toBe(get('a1b1'));
});

test('the Shift key selects cells from the text', async () => {
  const { editor, get, selected } = setUp();
  await mouse.click(at(editor, get('a1')));
  // With the caret at the end of a1, one more step to the right leaves the cell, and the text
  // selection becomes one of cells.
  await userEvent.keyboard('{End}{Shift>}{ArrowRight}{/Shift}');
  expect(selected()).toBe('a1 b1');
  await userEvent.keyboard('{Shift>}{ArrowDown}{ArrowLeft}{/Shift}');
  expect(selected()).toBe('a1 a2');
});

describe('the menu', () => {
  const menuItems = () =>
    [...document.querySelectorAll('[_ctxmu] .e_list_item')].map((item) => item.getAttribute('_id'));

  test('offers what fits the cell, and works by keyboard', async () => {
    // Replaces the first match only, so a1 alone is a merged cell and can be split. With no second
    // cell selected, there is nothing to merge.
    const { editor, get } = setUp(createTable(3, 3).replace('<td', '<td colspan="2"'));
    await mouse.click(at(editor, get('a1')), { button: 'right' });
    await expect.poll(menuItems).toContain('splittocells');
    expect(menuItems()).not.toContain('mergecells');
    // The chosen entry puts an empty row below that of a1, and the caret stays where it was.
    await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
    expect(get('a1').parentElement?.nextElementSibling?.textContent.trim()).toBe('');
    expect(editor.selection.getStart()?.closest('td')).toBe(get('a1'));
    await expect.poll(() => document.querySelector('[_ctxmu]')).toBe(null);
  });

  test('gives the focus back to the selected cells, or to the text', async () => {
    const { editor, get, selected } = setUp();
    await mouse.drag(at(editor, get('a1')), at(editor, get('b2')));
    await mouse.click(at(editor, get('b1')), { button: 'right' });
    await expect.poll(menuItems).toContain('mergecells');
    // The key after Escape only works if the focus is back in the editor. It moves the end of the
    // selection from b2 to a2.
    await userEvent.keyboard('{Escape}{Shift>}{ArrowLeft}{/Shift}');
    expect(selected()).toBe('a1 a2');
    await mouse.click(at(editor, get('a1')), { button: 'right' });
    await expect.poll(menuItems).toContain('mergecells');
    (document.querySelector('[_ctxmu] [_id=mergecells]') as HTMLElement).click();
    // The mark shows that the caret is at the end of the merged cell and that typing works without
    // another click.
    await userEvent.keyboard('!');
    expect(get('a1a2!').rowSpan).toBe(2);
  });

  test('sets borders and row colours', async () => {
    const { editor, get } = setUp();
    await mouse.click(at(editor, get('b2')), { button: 'right' });
    // Waits for each element, as menus and dialogs open only after the click before.
    const press = async (selector: string) => {
      await expect.poll(() => document.querySelector(selector)).not.toBe(null);
      (document.querySelector(selector) as HTMLElement).click();
    };
    await press('[_ctxmu] [_id=settings]');
    await press('.e_m_wrap [_id=table]');
    await press('.e_table_border_size .e_selector');
    await press('.e_m_wrap [_id="2"]');
    await press('.e_d_wrap [_clk=ok]');
    await expect.poll(() => get('b2').style.borderWidth).toBe('2px');
    editor.execCommand('undo');
    expect(editor.getBody().querySelector('td')?.style.borderWidth).toBe('1px');
  });
});

test('the handles of a table select its rows and columns', async () => {
  const { editor, get, selected } = setUp(createTable(2, 3).replace('<td', '<td colspan="2"'));
  await mouse.click(at(editor, get('a2')));
  const handles = (axis: string) =>
    [...document.querySelectorAll<HTMLElement>(`.e_quicktable_${axis}_item`)].map((handle) => ({
      handle,
      ...handle.getBoundingClientRect().toJSON(),
    }));
  // Row 1 is four columns wide, as a1 covers two, yet there are three handles, one for each of its
  // cells. The second one stands for the third column, which holds b1 and c2.
  await expect.poll(() => handles('h').length).toBe(3);
  const { x } = at(editor, get('a1'), 0);
  expect(Math.abs(handles('h')[0].left - x - 2)).toBeLessThan(1);
  expect(Math.abs(handles('v')[1].height - get('a2').offsetHeight + 2)).toBeLessThan(1);
  await userEvent.click(handles('h')[1].handle);
  expect(selected()).toBe('b1 c2');
  await userEvent.click(handles('v')[1].handle);
  expect(selected()).toBe('a2 b2 c2');
});

test('the handles of a wide table follow when it is scrolled sideways', async () => {
  // Eight columns share 1600 pixels, far more than the frame's 600. After scrolling by 300, column
  // d is still in view, and its handle has to be above it.
  const wide = createTable(1, 8).replace('<table style="', '<table width="1600" style="');
  const { editor, table, get } = setUp(wide);
  const wrap = editor.getDoc().createElement('div');
  wrap.className = EDITOR_WRAP_CLASS;
  wrap.style.overflowX = 'auto';
  table.replaceWith(wrap);
  wrap.append(table);
  await mouse.click(at(editor, get('a1')));
  await expect.poll(() => document.querySelectorAll('.e_quicktable_h_item').length).toBe(8);
  wrap.scrollLeft = 300;
  const distance = () => {
    const handle = document.querySelectorAll('.e_quicktable_h_item')[3];
    return Math.abs(pointIn(handle).x - at(editor, get('d1')).x);
  };
  await expect.poll(distance).toBeLessThan(3);
});
