import { getSelectedParagraphs, isWhiteSpacePreserved } from 'roosterjs-content-model-dom';
import type {
  ReadonlyContentModelBlockGroup,
  ReadonlyContentModelDocument,
  ReadonlyContentModelParagraph,
} from 'roosterjs-content-model-types';

/** What the preparations of a command look for in the body. */
export interface BodySurvey {
  selectedLines: readonly ReadonlyContentModelParagraph[];
  preformattedLines: readonly ReadonlyContentModelParagraph[];
  hasSelectedCells: boolean;
}

/** Reads the body once for all of them: in a long one, each reading delays the key by milliseconds. */
export function surveyBody(model: ReadonlyContentModelDocument): BodySurvey {
  const selectedLines: ReadonlyContentModelParagraph[] = [];
  const preformattedLines: ReadonlyContentModelParagraph[] = [];
  let hasSelectedCells = false;

  function visitLine(line: ReadonlyContentModelParagraph): void {
    if (isWhiteSpacePreserved(line.format.whiteSpace)) preformattedLines.push(line);
    for (const segment of line.segments) {
      if (!segment.isSelected) continue;
      selectedLines.push(line);
      return;
    }
  }

  function visit({ blocks }: ReadonlyContentModelBlockGroup): void {
    for (const block of blocks) {
      if (block.blockType === 'Paragraph') visitLine(block);
      else if (block.blockType === 'BlockGroup') visit(block);
      else if (block.blockType === 'Table') {
        for (const { cells } of block.rows) {
          for (const cell of cells) {
            if (cell.isSelected) hasSelectedCells = true;
            visit(cell);
          }
        }
      }
    }
  }

  visit(model);
  // The core leaves out lines at whose edge a selection only begins or ends.
  const isCaret = selectedLines.length === 1 && !hasSelectedCells;
  return {
    selectedLines: isCaret ? selectedLines : getSelectedParagraphs(model),
    preformattedLines,
    hasSelectedCells,
  };
}
