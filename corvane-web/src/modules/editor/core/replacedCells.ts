import {
  createBr,
  createParagraph,
  getFirstSelectedTable,
  getSegmentTextFormat,
  getSelectedSegments,
  mutateBlock,
} from 'roosterjs-content-model-dom';
import type { ReadonlyContentModelDocument } from 'roosterjs-content-model-types';

/** Commands that replace what is selected. Backspace and cutting remove tables and rows. */
export const replacingCommands: ReadonlySet<string | undefined> = new Set([
  ...['handleInputKey', 'handleEnterKey', 'handleDeleteKey', 'paste'],
  ...['insertText', 'insertHtml', 'insertToolbarImages', 'insertVariable', 'replaceByLink'],
]);

/**
 * Empties the selected cells, and leaves one line selected for the command to replace. If all cells are
 * selected, the core would replace the table, and the text would land outside of it.
 */
export function emptySelectedCells(model: ReadonlyContentModelDocument): void {
  const [table] = getFirstSelectedTable(model);
  const [text] = getSelectedSegments(model, false);
  const cells = table?.rows.flatMap((row) => row.cells).filter(({ isSelected }) => isSelected);
  for (const [index, cell] of cells?.entries() ?? []) {
    const lineBreak = createBr(model.format);
    if (index === 0) {
      lineBreak.isSelected = true;
      if (text) lineBreak.format = getSegmentTextFormat(text, true);
    }
    const line = createParagraph();
    line.segments.push(lineBreak);
    const emptied = mutateBlock(cell);
    emptied.blocks = [line];
    delete emptied.isSelected;
  }
}
