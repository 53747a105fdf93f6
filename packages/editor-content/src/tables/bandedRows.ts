import { formatTableWithContentModel } from 'roosterjs-content-model-api';
import {
  applyTableFormat,
  getColor,
  getTableMetadata,
  mutateBlock,
  updateTableCellMetadata,
} from 'roosterjs-content-model-dom';
import type { IEditor } from 'roosterjs-content-model-types';

export type RowParity = 'odd' | 'even';

/** Colors the odd or the even rows, counted from one, and keeps the color of the others. */
export function setBandedRowColor(options: {
  editor: IEditor;
  table: HTMLTableElement;
  parity: RowParity;
  color: string;
}): void {
  const { editor, table, parity, color } = options;
  const rows = [...table.rows];
  // The core drops the whole metadata write for an undefined color, so "none" must be null.
  const colorOfRow = (index: number) => {
    const cell = rows[index]?.cells[0];
    if (!cell?.style.backgroundColor) return null;
    return getColor(cell, true, editor.isDarkMode(), editor.getColorManager()) ?? null;
  };
  const odd = parity === 'odd' ? color : colorOfRow(0);
  const even = parity === 'even' ? color : colorOfRow(1);

  formatTableWithContentModel(
    editor,
    'setBandedRowColor',
    (model) => {
      const metadata = getTableMetadata(model);
      if (!metadata) {
        // The core would replace the borders of a table that it has not formatted before.
        for (const cell of model.rows.flatMap((row) => row.cells)) {
          updateTableCellMetadata(mutateBlock(cell), (it) => ({ ...it, borderOverride: true }));
        }
      }
      // The core starts counting below a header row.
      const [bgColorOdd, bgColorEven] = metadata?.hasHeaderRow ? [even, odd] : [odd, even];
      applyTableFormat(model, { hasBandedRows: true, bgColorEven, bgColorOdd }, false);
    },
    {
      type: 'table',
      table,
      firstRow: 0,
      firstColumn: 0,
      lastRow: Math.max(0, rows.length - 1),
      lastColumn: Math.max(0, ...rows.map((row) => row.cells.length - 1)),
    },
  );
}
