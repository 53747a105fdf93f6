/*
 * Runs `EditorTable` on real tables in a browser page, because many of its results depend on
 * parsed markup and measured widths. Tables are built from letter drawings or, where attributes,
 * sections or broken markup matter, from HTML. A test then changes the model and reads its grid
 * back as a drawing, so that expected results can be compared row by row. After most structural
 * changes, `expectOneCellInEachSlot` also examines the table element itself, since a drawing shows
 * only what the model believes.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { expectOneCellInEachSlot } from '../testing/expectOneCellInEachSlot.ts';
import { EditorTable } from './EditorTable.ts';

type Cell = HTMLTableCellElement;

const line = '<div><br></div>';

beforeEach(() => document.body.replaceChildren());

/**
 * A table from a drawing: each letter is a cell that covers the slots in which it stands, and holds
 * the letter as its text. Capitals are header cells.
 */
function drawTable(...rows: string[]): EditorTable {
  // Only the first slot of a letter, its top left one, yields markup; the others are left to the
  // spans. In `aab`, `ccb`, the `b` is written once, with a `rowspan` of 2.
  const seen = new Set<string>();
  const html = rows.map((row, rowIndex) => {
    const cells = [...row].map((letter, col) => {
      if (seen.has(letter)) return '';
      seen.add(letter);
      // Spans are counted, not traced, so a letter has to fill one solid rectangle. Using it again
      // elsewhere in the same row would widen the first cell instead of making a second.
      const colSpan = [...row].filter((other) => other === letter).length;
      const rowSpan = rows.slice(rowIndex).filter((other) => other[col] === letter).length;
      const tag = /[A-Z]/.test(letter) ? 'th' : 'td';
      return `<${tag} colspan="${colSpan}" rowspan="${rowSpan}">${letter}</${tag}>`;
    });
    return `<tr>${cells.join('')}</tr>`;
  });
  return modelOf(`<table>${html.join('')}</table>`);
}

function modelOf(html: string): EditorTable {
  // The table has to be in the page, as widths are measured from its layout. The parser also adds
  // omitted end tags and `tbody` elements, which the shorter test markup relies on.
  document.body.innerHTML = html;
  const table = document.querySelector('table');
  if (!table) throw new Error('No table');
  return new EditorTable({ cfg_table: table, cfg_block_html: line });
}

/** The first letter of each slot's cell; `.` for an empty one. */
function draw(model: EditorTable): string[] {
  return model.indexTable.map((_, row) =>
    Array.from({ length: model.colsNum }, (_slot, col) => {
      const cell = model.getCellAt(row, col);
      // A merged cell repeats its letter in each slot it covers. `?` marks a slot that no cell
      // covers, unlike `.`, where a cell exists but has no text.
      return cell ? cell.textContent.trim()[0] || '.' : '?';
    }).join(''),
  );
}

function cellOf(model: EditorTable, text: string): Cell {
  const cell = [...model.table.querySelectorAll<Cell>('td, th')].find(
    (candidate) => candidate.textContent === text,
  );
  if (!cell) throw new Error(`No cell "${text}"`);
  return cell;
}

describe('the grid', () => {
  test('finds cells and their neighbours', () => {
    const model = drawTable('aab', 'ccb', 'def');
    const [a, b, c, d] = ['a', 'b', 'c', 'd'].map((text) => cellOf(model, text)) as [
      Cell,
      Cell,
      Cell,
      Cell,
    ];
    expect(model.getCellInfo(b)).toEqual({
      rowIndex: 0,
      colIndex: 2,
      rowSpan: 2,
      colSpan: 1,
      cellIndex: 1,
    });
    // Identity matters here: both slots under `b` share the one info object that `getCellInfo`
    // returns.
    expect(model.indexTable[1]?.[2]).toBe(model.getCellInfo(b));
    expect([model.getMaxRows(), model.getMaxCols()]).toEqual([3, 3]);
    // In the row `ccb`, the second slot of `c` counts as one merged column, and `b`, which begins
    // a row higher, adds another. Column minus this number gives the position in `row.cells`.
    expect([0, 2, 3].map((col) => model.getPreviewMergedCellsNum(1, col))).toEqual([0, 1, 2]);
    expect(model.getHSideCell(a, 1)).toBe(b);
    expect([model.getHSideCell(a, 0), model.getHSideCell(b, 1)]).toEqual([null, null]);
    expect([model.getVSideCell(a, 1), model.getVSideCell(d, 0)]).toEqual([c, c]);
    expect([model.getVSideCell(a, 0), model.getVSideCell(d, 1)]).toEqual([null, null]);
    expect([model.getPreviewCell(b, 0), model.getPreviewCell(b, 1)]).toEqual([a, null]);

    // With rows 0 and 1 selected, the neighbour below is looked up from the selection and is `d`.
    // The last argument goes back to `a` alone, whose neighbour is `c`.
    model.setSelected({ beginRowIndex: 0, beginColIndex: 0, endRowIndex: 1, endColIndex: 2 });
    expect([model.getVSideCell(a, 1), model.getVSideCell(a, 1, 1)]).toEqual([d, c]);
    expect(model.getHSideCell(a, 1)).toBe(null);
  });

  test.each([
    ['no rows', '<table></table>', []],
    ['a row span past the end', '<table><tr><td rowspan=9>a<td>b<tr><td>c</table>', ['ab', 'ac']],
    [
      'a row span past its section',
      '<table><thead><tr><td rowspan=2>a<td>b<tbody><tr><td>c<td>d</table>',
      ['ab', 'cd'],
    ],
    [
      'a heading over too many columns',
      '<table><tr><td colspan=9>a<tr><td>b<td>c</table>',
      ['aa', 'bc'],
    ],
    ['rows of different lengths', '<table><tr><td>a<td>b<td>c<tr><td>d</table>', ['abc', 'd??']],
  ])('reads a table with %s', (_, html, drawing) => {
    expect(draw(modelOf(html))).toEqual(drawing);
  });

  test('is completed before a change', () => {
    // Four defects at once: a row without cells, a row that is too short, a row span of 3 with two
    // rows left and a column span of 5 with two columns left. Repairing drops the empty row, fills
    // the short one and cuts both spans to 2.
    const model = modelOf(
      '<table><tr><td>a<td>b<td>c<tr><tr><td rowspan=3>d<tr><td colspan=5>e</table>',
    );
    model.repair();
    model.insertRow(0, cellOf(model, 'a'));
    expect(draw(model)).toEqual(['...', 'abc', 'd..', 'dee']);
    expectOneCellInEachSlot(model.table);
  });
});

describe('rows and columns', () => {
  // `b` covers two rows and two columns and `d` two rows, so most positions below either cross a
  // merged cell or touch its edge.
  const drawing = ['abbc', 'dbbe', 'dfgh'];

  test.each([
    ['insertRow', 0, ['....', ...drawing]],
    ['insertRow', 1, ['abbc', '.bb.', 'dbbe', 'dfgh']],
    ['insertRow', 2, ['abbc', 'dbbe', 'd...', 'dfgh']],
    ['insertRow', 9, [...drawing, '....']],
    ['insertCol', 0, ['.abbc', '.dbbe', '.dfgh']],
    ['insertCol', 2, ['abbbc', 'dbbbe', 'df.gh']],
    ['insertCol', 4, ['abbc.', 'dbbe.', 'dfgh.']],
  ] as const)('%s at %i', (operation, index, expected) => {
    const model = drawTable(...drawing);
    // The source is itself merged: new cells that kept its spans would overlap others.
    model[operation](index, cellOf(model, 'b'));
    expect(draw(model)).toEqual(expected);
    expectOneCellInEachSlot(model.table);
  });

  test.each([
    ['deleteRow', 0, ['d..e', 'dfgh']],
    ['deleteRow', 1, ['abbc', '.fgh']],
    ['deleteRow', 2, ['abbc', 'dbbe']],
    ['deleteCol', 0, ['bbc', 'bbe', 'fgh']],
    ['deleteCol', 1, ['abc', 'dbe', 'dgh']],
    ['deleteCol', 3, ['abb', 'dbb', 'dfg']],
  ] as const)('%s at %i', (operation, index, expected) => {
    const model = drawTable(...drawing);
    model[operation](index);
    expect(draw(model)).toEqual(expected);
    expectOneCellInEachSlot(model.table);
  });

  test('a new cell looks like its source, but is empty, single and not selected', () => {
    const model = modelOf(
      '<table><tr><td id="x" class="k" colspan="2" width="9" valign="top" style="color: red; width: 9px">a</table>',
    );
    // Puts the selection class on the source, which the new cells must not inherit.
    model.selectAll();
    const row = model.insertRow(1, cellOf(model, 'a'));
    expect(row.innerHTML).toBe(`<td class="k" style="color: red;">${line}</td>`.repeat(2));
  });

  test('a deleted column takes its width with it', () => {
    // The first column is 100 pixels wide: 98 and the default cell padding of one on either side.
    // Deleting it therefore turns a table width of 300 into 200.
    const html = (width: string) =>
      `<table ${width} cellspacing=0><colgroup><col span=2><col></colgroup><tr><td style="width: 98px">a<td>b<td>c</table>`;
    const model = modelOf(html('width=300'));
    model.deleteCol(0);
    expect(model.table.getAttribute('width')).toBe('200');
    // The first `col` stood for two columns, so its span shrinks and the element stays.
    expect(model.table.querySelectorAll('col')).toHaveLength(2);
    const merged = modelOf(
      '<table cellspacing=0 cellpadding=0><tr><td colspan=2 width=200>a<tr><td width=160>b<td width=40>c</table>',
    );
    merged.deleteCol(0);
    // The width of 200 on `a` was for both columns. Had it stayed, it would stretch the remaining
    // one beyond the 40 that `c` asks for.
    expect(cellOf(merged, 'a').offsetWidth).toBe(40);
    // Only a plain number of pixels can be reduced; a missing width or a percentage stays as it
    // is.
    for (const width of ['', 'width="100%"']) {
      const other = modelOf(html(width));
      const before = other.table.getAttribute('width');
      other.deleteCol(0);
      expect(other.table.getAttribute('width')).toBe(before);
    }
  });
});

test('columns that are merged from top to bottom leave no width of their own', () => {
  const model = modelOf('<table><colgroup><col><col><col></colgroup><tr><td>a<td>b<td>c</table>');
  model.setSelected(model.getCellsRange(cellOf(model, 'b'), cellOf(model, 'c')));
  model.mergeRange();
  // The merged cell would span every row, so it becomes a single column and one `col` goes too.
  expect(draw(model)).toEqual(['ab']);
  expect(model.table.querySelectorAll('col')).toHaveLength(2);
});

describe('the selection', () => {
  test('holds whole cells, and goes with them', () => {
    const model = drawTable('abcd', 'aefd', 'ghij');
    model.setSelected(model.getCellsRange(cellOf(model, 'b'), cellOf(model, 'e')));
    expect(model.selectedTds.map((cell) => cell.textContent)).toEqual(['b', 'e']);
    // `a` and `d` reach into row 0, which widens the selection to both rows.
    model.selectRows({ beginRowIndex: 1, endRowIndex: 1 });
    expect(model.selectedTds.map((cell) => cell.textContent).join('')).toBe('abcdef');
    expect(model.isAllSelected()).toBe(false);

    model.selectColumns({ beginColIndex: 1, endColIndex: 2 });
    // Keeps the cells that are about to be deleted, to show that they lose the selection class as
    // well.
    const selected = [...model.selectedTds];
    model.deleteCol(1);
    expect(model.cellsRange).toMatchObject({ beginColIndex: 1, endColIndex: 1 });
    model.deleteCol(1);
    expect([model.hasSelected(), model.cellsRange]).toEqual([false, null]);
    expect(selected.some((cell) => cell.hasAttribute('class'))).toBe(false);
    expect(draw(model)).toEqual(['ad', 'ad', 'gj']);
  });

  test('can not cut a merged cell', () => {
    const model = drawTable('aab', 'cde');
    model.selectAll();
    expect(model.isAllSelected()).toBe(true);
    const cutting = { beginRowIndex: 0, beginColIndex: 1, endRowIndex: 1, endColIndex: 2 };
    expect(model.getCells(cutting)).toBe(null);
    // `getCells` clears the selection even when it returns null.
    expect(model.hasSelected()).toBe(false);
  });
});

describe('merging and splitting', () => {
  test.each([
    ['some cells', ['abc', 'def', 'ghi'], 'ae', ['aac', 'aaf', 'ghi'], 'abde'],
    ['whole rows', ['ab', 'cd', 'ef'], 'cf', ['ab', 'cc'], 'cdef'],
    ['whole columns', ['abc', 'def'], 'bf', ['ab', 'db'], 'bcef'],
    ['all but the heading', ['ABC', 'def', 'ghi'], 'Bi', ['ABC', 'dee', 'gee'], 'efhi'],
    ['a heading alone', ['ABC', 'def'], 'AB', ['AAC', 'def'], 'AB'],
    ['everything', ['ab', 'cd'], 'ad', ['a'], 'abcd'],
  ])('merges %s', (_, drawing, corners, expected, text) => {
    const model = drawTable(...drawing);
    const [from, to] = [...corners].map((letter) => cellOf(model, letter)) as [Cell, Cell];
    model.setSelected(model.getCellsRange(from, to));
    expect(model.mergeRange()?.textContent).toBe(text);
    expect(draw(model)).toEqual(expected);
    expect(model.hasSelected()).toBe(false);
    expectOneCellInEachSlot(model.table);
  });

  test('merges across the sections of a table', () => {
    const model = modelOf('<table><thead><tr><td>a<td>b<tbody><tr><td>c<td>d</table>');
    // A row span can't cross from `thead` into `tbody`, so the sections are joined first.
    model.mergeDown(cellOf(model, 'a'));
    expect(draw(model)).toEqual(['ab', 'ad']);
    expectOneCellInEachSlot(model.table);
  });

  test.each([
    ['a', 'b', 'a<br>b'],
    ['<div>a</div>\n', '<div>b</div>', '<div>a</div>\n<div>b</div>'],
    ['a<br>', '<b>b</b>', 'a<br><b>b</b>'],
    ['<div><br></div>', '<img>', '<img>'],
    ['a', ' \u200b\n', 'a'],
  ])('joins the contents %j and %j', (target, source, expected) => {
    const model = modelOf(`<table><tr><td>${target}</td><td>${source}</td></table>`);
    const [left, right] = model.table.querySelectorAll('td');
    model.moveContent(left as Cell, right as Cell);
    expect(left?.innerHTML).toBe(expected);
  });

  test('splits into columns and rows', () => {
    const model = modelOf(
      `<table cellspacing=0><tr><td rowspan=2>a<td colspan=3 rowspan=2 align=center
        style="box-sizing: border-box; width: 300px; height: 9px; color: red">b<td>c<tr><td>d</table>`,
    );
    const rows = model.splitToRows(cellOf(model, 'b'));
    expect(draw(model)).toEqual(['abbbc', 'a...d']);
    const parts = rows.flatMap((cell) => model.splitToCols(cell));
    expect(draw(model)).toEqual(['ab..c', 'a...d']);
    expectOneCellInEachSlot(model.table);
    // Three columns share 300 pixels; each 100 less 18 for padding and border leaves 82. The first
    // three parts are the upper row, as each row is split from left to right in turn.
    expect(parts.slice(0, 3).map((cell) => cell.getAttribute('width'))).toEqual(['82', '82', '82']);
    expect(parts.every((cell) => cell.align === 'center' && cell.style.color === 'red')).toBe(true);
  });

  test('header cells stay header cells side by side', () => {
    const model = drawTable('AA', 'AA', 'bc');
    const tags = model
      .splitToRows(cellOf(model, 'A'))
      .flatMap((cell) => model.splitToCols(cell).map(({ tagName }) => tagName));
    // Splitting into rows makes the lower part a `td`; splitting into columns then keeps the kind
    // of each part.
    expect(tags).toEqual(['TH', 'TH', 'TD', 'TD']);
  });
});
