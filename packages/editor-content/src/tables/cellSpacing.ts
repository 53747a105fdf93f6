import { formatTableWithContentModel } from 'roosterjs-content-model-api';
import type { ContentModelTableFormat, IEditor } from 'roosterjs-content-model-types';
import { borderSides } from './borderEditing.ts';

type SpacingFormat = Pick<ContentModelTableFormat, 'cellSpacing'>;

export const MAX_CELL_SPACING = 5;

export function tableCellSpacingParser(format: SpacingFormat, element: HTMLElement): void {
  // The core has copied the attribute here unchecked.
  delete format.cellSpacing;
  if (element.tagName !== 'TABLE' || element.style.borderCollapse === 'collapse') return;
  const attribute = element.getAttribute('cellspacing')?.trim() ?? '';
  const spacing =
    element.style.borderSpacing || (/^\d+(\.\d+)?$/.test(attribute) ? `${attribute}px` : '');
  if (spacing) format.cellSpacing = spacing;
}

export function applyTableCellSpacing({ cellSpacing }: SpacingFormat, element: HTMLElement): void {
  if (!cellSpacing) return;
  element.style.borderCollapse = 'separate';
  element.style.borderSpacing = cellSpacing;
  element.style.boxSizing = 'border-box';
  // Some mail clients know only the attribute, which takes a bare number.
  element.setAttribute('cellspacing', String(Number.parseFloat(cellSpacing) || 0));
}

/** Separates the borders of the selected table by 1 to 5 pixels; 0 collapses them again. */
export function setTableCellSpacing(editor: IEditor, spacing: number): void {
  if (!Number.isInteger(spacing) || spacing < 0 || spacing > MAX_CELL_SPACING) return;
  formatTableWithContentModel(editor, 'setTableCellSpacing', ({ format, rows }) => {
    if (spacing === 0) {
      delete format.cellSpacing;
      delete format.borderSeparate;
      format.borderCollapse = true;
      return;
    }
    // The core's own tables have borders on the cells only; separated, they need a frame.
    const firstCell = rows[0]?.cells[0];
    for (const side of borderSides) format[side] ??= firstCell?.format[side];
    format.cellSpacing = `${spacing}px`;
  });
}
