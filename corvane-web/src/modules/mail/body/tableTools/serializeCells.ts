import { escapeHtmlEntities } from 'corvane-utils';
import type { Bounds, TableGrid } from './tableGrid.ts';

const tableStyle = 'border-collapse:collapse';
const cellStyle = 'border:1px solid #ccc;padding:2px 6px;vertical-align:top';
/** Keeps the lines of a cell in one spreadsheet cell. */
const lineBreak = '<br style="mso-data-placement:same-cell">';

const quote = (text: string) => (/[\t\n"]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text);

/** Writes one value per slot, since spreadsheets may ignore spans and shift the following cells. */
export function serializeCells(grid: TableGrid, bounds: Bounds): { text: string; html: string } {
  const rows = grid.rows.slice(bounds.top, bounds.bottom + 1).map((row, rowOffset) =>
    Array.from({ length: bounds.right - bounds.left + 1 }, (_, columnOffset) => {
      const column = bounds.left + columnOffset;
      const position = row[column];
      if (position?.top !== bounds.top + rowOffset || position.left !== column) return '';
      // biome-ignore lint/performance/useDomNodeTextContent: line breaks and hidden text must be as rendered.
      return position.cell.innerText.replace(/\r\n?/g, '\n');
    }),
  );
  const toCell = (text: string) =>
    `<td style="${cellStyle}">${escapeHtmlEntities(text).replaceAll('\n', lineBreak)}</td>`;
  const htmlRows = rows.map((row) => `<tr>${row.map(toCell).join('')}</tr>`);
  return {
    text: rows.map((row) => row.map(quote).join('\t')).join('\r\n'),
    html: `<table style="${tableStyle}">${htmlRows.join('')}</table>`,
  };
}
