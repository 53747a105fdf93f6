/*
 * Drives the editor's table commands in a real browser and checks three things against each other:
 * the HTML that results, the counts in the table's model, and the caret. Cells are addressed by
 * row and column slot through the model, so a test can name a place even after merges have changed
 * the number of cells in a row. Most cases follow one pattern: place a caret or select a block,
 * run a command by name, then compare texts, spans or marks. The last test replaces fixed steps
 * with a repeatable pseudo-random series and walks it back with undo.
 */
import { describe, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { createTestEditor } from '../testing/createTestEditor.ts';
import { expectOneCellInEachSlot } from '../testing/expectOneCellInEachSlot.ts';
import type { Editor } from '../types.ts';
import type { EditorTable } from './EditorTable.ts';
import { getEditorTable } from './tableLookup.ts';

type Cell = HTMLTableCellElement;

function getTable(editor: Editor): HTMLTableElement {
  const table = editor.getBody().querySelector('table');
  if (!table) throw new Error('No table');
  return table;
}

function getModel(editor: Editor): EditorTable {
  return getEditorTable(getTable(editor), editor) as EditorTable;
}

/**
 * The numbers are slots of the grid, not positions in `row.cells`. After a 2 by 2 merge at the top
 * left of a three-column table, the second row holds one element, yet its slot is still column 2.
 * A slot without a cell throws, so a wrong number fails here and not later in a command.
 */
function getCell(editor: Editor, row: number, col: number): Cell {
  const cell = getModel(editor).getCellAt(row, col);
  if (!cell) throw new Error(`No cell at ${row}, ${col}`);
  return cell;
}

function putCaret(editor: Editor, cell: Cell): void {
  editor.selection.createRange().selectNodeContents(cell).collapse(true).select(true);
}

/** Selects the cells between two others, as with the pointer. */
function selectCells(editor: Editor, from: Cell, to: Cell): void {
  const model = getModel(editor);
  // The update comes first because `getCellsRange` works on the model, and commands may have
  // changed the table since it was last read.
  model.update();
  putCaret(editor, from);
  model.setSelected(model.getCellsRange(from, to));
  editor.selection.setSelectedRange(true);
}

test('inserts, merges, splits, copies and deletes', () => {
  const { editor } = createTestEditor('<p>before|</p>');
  const events = vi.fn();
  editor.on('BeforeDeleteTable', events);
  editor.execCommand('inserttable', { row: 3, col: 4 });
  const table = getTable(editor);
  const model = getModel(editor);
  // Checks the DOM on its own before the model's counts, so a model that agrees only with itself
  // doesn't pass.
  const expectSize = (rows: number, cols: number) => {
    expectOneCellInEachSlot(table);
    expect([model.rowsNum, model.colsNum]).toEqual([rows, cols]);
  };
  expectSize(3, 4);
  expect(editor.selection.getStart()?.closest('td')).toBe(getCell(editor, 0, 0));

  selectCells(editor, getCell(editor, 0, 1), getCell(editor, 1, 2));
  editor.execCommand('mergecells');
  expectSize(3, 4);
  const merged = getCell(editor, 0, 1);
  expect([merged.rowSpan, merged.colSpan]).toEqual([2, 2]);
  expect(editor.selection.getStart()?.closest('td')).toBe(merged);

  // The merged cell covers columns 1 and 2, but with a single cell given and no block selected
  // just one column goes: 4 becomes 3, and the cell shrinks from a `colSpan` of 2 to 1. The same
  // element has to survive, as the next checks read `merged` again.
  editor.execCommand('deletecol', { table, td: merged });
  expectSize(3, 3);
  expect([merged.rowSpan, merged.colSpan]).toEqual([2, 1]);
  putCaret(editor, merged);
  // A state of 0 means that the command can run, -1 that it can't. The cell still spans two rows,
  // so it can be split, which brings the 3 by 3 table to nine cells.
  expect(editor.queryCommandState('splittocells')).toBe(0);
  editor.execCommand('splittocells');
  expectSize(3, 3);
  expect(table.querySelectorAll('td')).toHaveLength(9);

  selectCells(editor, getCell(editor, 1, 1), getCell(editor, 2, 2));
  editor.execCommand('tablecopy', table);
  // Copying must leave both the selected block and the table as they were.
  expect(model.selectedTds).toHaveLength(4);
  expectSize(3, 3);

  editor.execCommand('selectalltable', table);
  expect(model.isAllSelected()).toBe(true);
  // Read while all cells are selected, so this shows that marking cells as selected leaves no
  // class in the content.
  expect(editor.getContent()).not.toContain('class');
  editor.execCommand('deletetable', table);
  expect(events).toHaveBeenCalledWith(table, expect.anything());
  expect([table.isConnected, table.editorTable]).toEqual([false, null]);
  expect(editor.selection.hasSelectedRange()).toBe(false);
  expect(editor.getBody().textContent).toBe('before');
});

test.each([
  ['{Backspace}', ['one', 'tw', 'line']],
  ['x', ['one', 'twx', 'line']],
])('a line below a table stays there when a selection ends in it: %s', async (key, expected) => {
  // The selection runs from inside the last cell into the line below. Deleting it takes "o" and
  // "below ", which leaves "tw" and "line"; the rest of the line must not be pulled up into the
  // cell. One undo has to bring back both parts.
  const html =
    '<table><tbody><tr><td>one</td><td>tw^o</td></tr></tbody></table><div>below |line</div>';
  const { editor } = createTestEditor(html);
  await userEvent.keyboard(key);
  // The `:not(:has(td))` passes over a div that wraps the table, whose text would otherwise repeat
  // that of the cells.
  const readLines = () =>
    [...editor.getBody().querySelectorAll('td, body > div:not(:has(td))')].map(
      ({ textContent }) => textContent,
    );
  expect(readLines()).toEqual(expected);
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(readLines()).toEqual(['one', 'two', 'below line']);
});

describe('rows and columns', () => {
  // Each cell's text is its row and column, so "12" is row 1, column 2, and the texts that remain
  // show which cells a command has removed.
  const html = (rows: number, cols: number) =>
    `<table><tbody>${Array.from({ length: rows }, (_, row) => {
      const cells = Array.from({ length: cols }, (_cell, col) => `<td>${row}${col}</td>`);
      return `<tr>${cells.join('')}</tr>`;
    }).join('')}</tbody></table>`;
  const read = (editor: Editor) =>
    [...getTable(editor).rows].map((row) => [...row.cells].map((cell) => cell.textContent.trim()));

  test('only what was selected is deleted', () => {
    const { editor, getMarked } = createTestEditor(html(2, 4));
    const table = getTable(editor);
    selectCells(editor, getCell(editor, 0, 0), getCell(editor, 0, 1));
    // No `td` is given here, so the selected block decides: columns 0 and 1 go. The later calls
    // name a cell and remove just its row or column.
    editor.execCommand('deletecol', { table });
    expect(read(editor)).toEqual([
      ['02', '03'],
      ['12', '13'],
    ]);
    expect(getMarked()).toContain('02|');
    editor.execCommand('deletecol', { table, td: getCell(editor, 1, 1) });
    expect(read(editor)).toEqual([['02'], ['12']]);
    expect(getMarked()).toContain('02|');
    editor.execCommand('deleterow', { table, td: getCell(editor, 1, 0) });
    expect(getMarked()).toContain('02|');
    // This is the last row, and deleting it takes the whole table away instead of leaving an empty
    // one.
    editor.execCommand('deleterow', { table, td: getCell(editor, 0, 0) });
    expect(table.isConnected).toBe(false);
  });

  test('as many are inserted as are selected, and the caret stays', () => {
    const { editor, getMarked } = createTestEditor(html(2, 3));
    const table = getTable(editor);
    const td = getCell(editor, 1, 1);
    selectCells(editor, getCell(editor, 0, 1), td);
    // The block is two rows high and one column wide, so two rows are added above it, while
    // `insertcolright` adds one column. The new rows go above the block, not above `td`, which is
    // in its second row.
    editor.execCommand('insertrowbefore', { table, td });
    expect(read(editor).map(([first]) => first)).toEqual(['', '', '00', '10']);
    editor.execCommand('insertcolright');
    expect(read(editor)[2]).toEqual(['00', '01', '', '02']);
    expect(getMarked()).toContain('|01');

    // Without a block the commands fall back to one row and one column. The three original columns
    // plus one from each column command make the five empty cells of the last row.
    editor.execCommand('clearalltableselected');
    editor.execCommand('insertrowafter', { table, td });
    editor.execCommand('insertcolleft');
    expect(read(editor).at(-1)).toEqual(['', '', '', '', '']);
    expect(read(editor)[2]).toEqual(['00', '', '01', '', '02']);
    expectOneCellInEachSlot(table);
  });
});

test('columns keep their widths, whatever becomes of the rows that set them', () => {
  const { editor } = createTestEditor('<p>before|</p>');
  editor.getIframe().style.width = '600px';
  editor.execCommand('inserttable', { row: 2, col: 3 });
  const table = getTable(editor);
  const { offsetWidth } = table;
  // Adds a third row, which is the one that remains after the rows from `inserttable` have been
  // deleted.
  editor.execCommand('insertrowafter', { table, td: getCell(editor, 1, 0) });
  selectCells(editor, getCell(editor, 0, 0), getCell(editor, 1, 1));
  editor.execCommand('mergecells');
  expect(table.offsetWidth).toBe(offsetWidth);
  // Goes from the bottom up so that the first deletion doesn't shift the second index. Column 2 is
  // used because the merged cell fills columns 0 and 1 of both rows.
  for (const row of [1, 0]) editor.execCommand('deleterow', { table, td: getCell(editor, row, 2) });
  expect(table.offsetWidth).toBe(offsetWidth);
  const [first, second] = [getCell(editor, 0, 0), getCell(editor, 0, 1)];
  expect(Math.abs(first.offsetWidth - second.offsetWidth)).toBeLessThan(2);
  selectCells(editor, first, second);
  editor.execCommand('mergecells');
  expect(Math.abs(table.offsetWidth - offsetWidth)).toBeLessThan(2);
  // In the one row left, no cell edge separates the first two columns any more, so the model must
  // count two columns instead of three.
  expect(getModel(editor).colsNum).toBe(2);
});

test('offers only what fits the cell at the caret', () => {
  const { editor } = createTestEditor(
    '<p>text</p><table><tr><th>a<td>b<td rowspan=2>c<tr><td colspan=2>d<tr><td>e<td>f<td>g</table>',
  );
  const states = (...names: string[]) => names.map((name) => editor.queryCommandState(name));
  const merges = ['mergeright', 'mergedown', 'splittocells', 'mergecells'];
  expect(states('inserttable', 'insertcolleft', ...merges)).toEqual([0, -1, -1, -1, -1, -1]);
  // The states are in the order of `merges`. For example, "c" is two rows high and one column
  // wide: it can be split, and it can merge down with "g", which has the same width. "d" lies over
  // two narrower cells and beside a cell that starts a row higher, so it can only be split.
  const expected = {
    a: [-1, -1, -1, -1],
    b: [-1, -1, -1, -1],
    c: [-1, 0, 0, -1],
    d: [-1, -1, 0, -1],
    e: [0, -1, -1, -1],
    g: [-1, -1, -1, -1],
  };
  for (const [text, stateList] of Object.entries(expected)) {
    const cell = [...getTable(editor).querySelectorAll<Cell>('td, th')].find(
      ({ textContent }) => textContent.trim() === text,
    );
    putCaret(editor, cell as Cell);
    expect([text, ...states(...merges)]).toEqual([text, ...stateList]);
  }
  expect(states('inserttable', 'insertcolleft')).toEqual([-1, 0]);
  // With a block selected only `mergecells` is offered, even though "e" alone could merge to the
  // right.
  selectCells(editor, getCell(editor, 2, 0), getCell(editor, 2, 1));
  expect(states(...merges)).toEqual([-1, -1, -1, 0]);
});

test('any commands leave one cell in every slot, and can all be undone', () => {
  const { editor } = createTestEditor('<p>text|</p>');
  editor.execCommand('inserttable', { row: 4, col: 4 });
  getTable(editor)
    .querySelectorAll('td')
    .forEach((cell, n) => {
      cell.textContent = `cell ${n}`;
    });
  // The texts were written straight into the DOM, so this state has to be recorded by hand for
  // undo to be able to return to it.
  editor.execCommand('addundo', {});
  const first = editor.getContent();

  let seed = 7;
  const random = (count: number) => {
    // A fixed seed makes each run pick the same cells and commands, so a failure can be repeated.
    // The product stays below 2^53 and is therefore exact. The first value is 7 * 48271 = 337897,
    // and `random(4)` makes it 1.
    seed = (seed * 48271) % 2147483647;
    return seed % count;
  };
  const growing = ['insertrowbefore', 'insertrowafter', 'insertcolleft', 'insertcolright'];
  const shrinking = ['deleterow', 'deletecol'];
  const shaping = 'mergeright mergedown mergecells splittocols splittorows splittocells'.split(' ');
  const counts: Record<string, number> = {};
  for (let n = 0; n < 2000; n += 1) {
    const model = getModel(editor);
    const { rowsNum, colsNum, table } = model;
    const pick = () => getCell(editor, random(rowsNum), random(colsNum));
    const td = pick();
    putCaret(editor, td);
    if (random(3) === 0) selectCells(editor, td, pick());
    else editor.execCommand('clearalltableselected');

    const isLarge = rowsNum * colsNum > 60;
    const isSmall = rowsNum < 3 || colsNum < 3;
    // Listing the shaping commands twice makes them more frequent. Above 60 slots the table can't
    // grow, and below three rows or columns the second pair of deletions is left out, so the size
    // drifts between these bounds.
    const names = [...shaping, ...shaping, ...(isLarge ? shrinking : growing)];
    if (!isSmall) names.push(...shrinking);
    const name = names[random(names.length)] as string;
    const { cellsRange } = model;
    const rows = cellsRange ? cellsRange.endRowIndex - cellsRange.beginRowIndex + 1 : 1;
    const cols = cellsRange ? cellsRange.endColIndex - cellsRange.beginColIndex + 1 : 1;
    // Deleting all rows or columns would remove the table, and the next round would find none.
    if ((name === 'deleterow' && rows === rowsNum) || (name === 'deletecol' && cols === colsNum)) {
      continue;
    }
    editor.execCommand(name, { table, td });
    counts[name] = (counts[name] ?? 0) + 1;

    expectOneCellInEachSlot(table);
    if (name === 'deleterow') expect(model.rowsNum).toBe(rowsNum - rows);
    if (name === 'deletecol') expect(model.colsNum).toBe(colsNum - cols);
  }
  // Four growing, two shrinking and six shaping commands: each must have run at least once, or the
  // series has proved less than it seems to.
  expect(Object.keys(counts)).toHaveLength(12);

  editor.execCommand('clearalltableselected');
  while (editor.getContent() !== first) {
    const undone = vi.fn();
    // The test doesn't await, so `then` has to call back at once. An undo that doesn't answer true
    // fails the test, which also keeps the loop from spinning once there is nothing left to undo.
    editor.execCommand('undo').then(undone);
    expect(undone).toHaveBeenCalledWith(true);
  }
  expectOneCellInEachSlot(getTable(editor));
});
