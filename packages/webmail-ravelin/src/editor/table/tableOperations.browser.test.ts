/*
 * Checks in a real DOM how table ranges widen, how sizes, borders and colours reach the cells, and
 * how other content is examined and cleaned. The table tests put markup into the body with
 * `render`, let a function change the elements in place, then read back their attributes and
 * styles. The script tests at the end compare strings only. The body is shared, so it is emptied
 * before each test.
 */
import { beforeEach, expect, test } from 'vitest';
import {
  cleanPasteHtml,
  convertTextToLink,
  hasNoContentNode,
  isFromIWork,
} from './contentOperations.ts';
import { readTableGrid } from './tableGrid.ts';
import {
  adjustSelectIndex,
  applyCells,
  applyInterlace,
  applyTable,
  getAllCellsInTable,
  getTableCellAlignState,
  isAllCellsInTable,
} from './tableOperations.ts';

beforeEach(() => document.body.replaceChildren());

const cellStyle = 'border: 1px solid; padding: 3px 8px;';

function render(html: string): HTMLTableElement {
  document.body.innerHTML = html;
  return document.querySelector('table') as HTMLTableElement;
}

test('widens a range until it holds whole cells', () => {
  const table = render(
    '<table><tr><td rowspan=3><td><td><tr><td><td><tr><td colspan=2><tr><td><td><td></table>',
  );
  const { indexTable } = readTableGrid(table);
  // Takes the edges in the order first row, first column, last row, last column.
  const range = (...[beginRowIndex, beginColIndex, endRowIndex, endColIndex]: number[]) =>
    ({ beginRowIndex, beginColIndex, endRowIndex, endColIndex }) as Parameters<
      typeof adjustSelectIndex
    >[1];
  expect(adjustSelectIndex(indexTable, range(3, 1, 3, 1))).toEqual(range(3, 1, 3, 2));
  // The whole first row counts, not just the part in the range: the cell in column 0 covers row 2
  // but begins in row 0, so the range grows up to row 0. The cell over two columns moves the last
  // column from 1 to 2.
  expect(adjustSelectIndex(indexTable, range(2, 1, 2, 1))).toEqual(range(0, 1, 2, 2));
  expect(adjustSelectIndex(indexTable, range(0, 0, 3, 2))).toEqual(range(0, 0, 3, 2));
});

test('sets the size of cells with their borders and padding', () => {
  const table = render(
    `<table cellspacing=0>${`<tr>${`<td style="${cellStyle} width: 9px">a</td>`.repeat(3)}</tr>`.repeat(2)}</table>`,
  );
  const cells = getAllCellsInTable(table);
  // Borders and padding take 2 × 1 + 2 × 8 = 18 pixels across and 2 × 1 + 2 × 3 = 8 down, which
  // leaves 82 and 32. As one cell is left out, the table itself gets no width.
  applyCells(cells.slice(1), { width: 100, height: '40' });
  expect(cells.map((cell) => [cell.getAttribute('width'), cell.getAttribute('height')])).toEqual([
    [null, null],
    ...Array.from({ length: 5 }, () => ['82', '32']),
  ]);
  expect(table.hasAttribute('width')).toBe(false);
  // The number 0 is a setting, unlike an empty value. 0 - 18 is held at 0 for the cells, and the
  // table gets 0 × 3 columns. The inline width of 9px must go, as it would override the attribute.
  applyCells(cells, { width: 0 });
  expect([cells[0]?.getAttribute('width'), table.getAttribute('width')]).toEqual(['0', '0']);
  expect(cells[0]?.style.width).toBe('');
  applyCells(cells, { width: 50 });
  expect(table.getAttribute('width')).toBe('150');
  expect(isAllCellsInTable([...cells].reverse())).toBe(table);
  expect(isAllCellsInTable(cells.slice(1))).toBe(undefined);
});

test('sets borders, spacing and colours, but not those of tables inside', () => {
  const table = render(
    '<table border=1><tr><td><b style="background: red">a</b><table><tr><td>b</table><tr><td>c<tr><td>d</table>',
  );
  const inner = table.querySelector('table td') as HTMLElement;
  // A border size of 0 counts as set too, so the old `border` attribute is removed. The colour
  // works without a leading #.
  applyTable(table, { borderSize: 0, borderColor: 'FF0000', cellSpacing: '4' });
  const { borderWidth, borderStyle, borderColor } = table.style;
  expect([borderWidth, borderStyle, borderColor]).toEqual(['0px', 'solid', 'rgb(255, 0, 0)']);
  expect([table.hasAttribute('border'), table.cellSpacing]).toEqual([false, '4']);
  expect([table.style.borderCollapse, inner.style.border]).toEqual(['separate', '']);
  applyTable(table, { cellSpacing: 0 });
  expect([table.style.borderCollapse, table.hasAttribute('cellspacing')]).toEqual([
    'collapse',
    false,
  ]);

  const colours = () => [...table.rows].map((row) => row.cells[0]?.style.backgroundColor);
  // With only one colour given, the rows of the other kind keep what they have.
  applyInterlace(table, { oddColor: 'ffffff' });
  expect(colours()).toEqual(['', 'rgb(255, 255, 255)', '']);
  applyInterlace(table, { evenColor: '#000000' });
  expect(colours()).toEqual(['rgb(0, 0, 0)', 'rgb(255, 255, 255)', 'rgb(0, 0, 0)']);
  expect(table.querySelector('b')?.style.backgroundColor).toBe('');
});

test('reads the alignment that cells share', () => {
  const table = render(
    '<table><tr><td align=center valign=middle><td align=center valign=middle><td align=left></table>',
  );
  const cells = getAllCellsInTable(table);
  expect(getTableCellAlignState(cells.slice(0, 2))).toEqual({ align: 'center', valign: 'middle' });
  expect(getTableCellAlignState(cells)).toBe(null);
  // A single cell agrees with itself, but this one has no `valign`, and half an alignment gives
  // null.
  expect(getTableCellAlignState(cells.slice(2))).toBe(null);
});

test('turns addresses into links', () => {
  // An address that is a link already and one inside a `style` element must stay as they are, and
  // the escaped brackets must not become a tag.
  document.body.innerHTML =
    '<p>at www.example.com &lt;b&gt; <a href="#">www.example.org</a></p><style>a{b:www.example.com}</style>';
  convertTextToLink(document.body);
  expect(document.body.innerHTML).toBe(
    '<p>at <a href="http://www.example.com">www.example.com</a> &lt;b&gt; <a href="#">www.example.org</a></p><style>a{b:www.example.com}</style>',
  );
});

test('tells content without text', () => {
  document.body.innerHTML = '<p>text</p>';
  expect(hasNoContentNode(document.body)).toBe(false);
  document.body.innerHTML = '<p><img></p>';
  expect(hasNoContentNode(document.body)).toBe(true);
  expect(isFromIWork({ types: ['text/html', 'com.apple.iWork.TSPNativeData'] })).toBe(true);
  expect(isFromIWork({ types: ['text/html'] })).toBe(undefined);
});

// An opening tag without an end loses only itself, and a closing tag without a beginning stays.
// After a script, text up to a further closing tag goes as well, which is why `b` is lost in the
// second case but kept in the first.
test.each([
  ['a<script>x</script>b<SCRIPT src="y">\n</SCRIPT>c', 'abc'],
  ['a<script>x<script>y</script>b</script>c', 'ac'],
  ['a<script type="x">b', 'ab'],
  ['a</script>b', 'a</script>b'],
  ['<!--StartFragment--><b>a</b><!--EndFragment-->', '<b>a</b>'],
])('removes the scripts of %j', (html, expected) => {
  expect(cleanPasteHtml(html)).toBe(expected);
});

test('removes scripts from a large text without a hang', () => {
  // Without a closing bracket these aren't tags, so all 100,000 × 8 characters stay.
  expect(cleanPasteHtml('<script '.repeat(100_000))).toHaveLength(800_000);
  expect(cleanPasteHtml('<script>'.repeat(100_000))).toBe('');
  expect(cleanPasteHtml(`<script>${'</script>a'.repeat(100_000)}`)).toBe('a');
});
