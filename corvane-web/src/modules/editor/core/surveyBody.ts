import { getSelectedParagraphs, isWhiteSpacePreserved } from 'roosterjs-content-model-dom';
import type {
  ReadonlyContentModelBlockGroup,
  ReadonlyContentModelDocument,
  ReadonlyContentModelParagraph,
} from 'roosterjs-content-model-types';

/** What the preparations of a command look for in the body. */
export interface BodySurvey {
  /** Where the selection begins, unless it ends right before another line, which stays without it. */
  remainingLine: ReadonlyContentModelParagraph | undefined;
  selectedLines: readonly ReadonlyContentModelParagraph[];
  preformattedLines: readonly ReadonlyContentModelParagraph[];
  hasSelectedCells: boolean;
}

/** Whether a line has only an end of the selection, as right before or behind a table or horizontal line. */
export const isBlankLine = ({ segments }: ReadonlyContentModelParagraph) =>
  segments.every(({ segmentType }) => segmentType === 'SelectionMarker');

/** Reads the body once for all of them: in a long one, each reading delays the key by milliseconds. */
export function surveyBody(model: ReadonlyContentModelDocument): BodySurvey {
  const selectedLines: ReadonlyContentModelParagraph[] = [];
  const preformattedLines: ReadonlyContentModelParagraph[] = [];
  let hasSelectedCells = false;
  let endsBeforeLine = false;

  function visitLine(line: ReadonlyContentModelParagraph, isLast: boolean): void {
    if (isWhiteSpacePreserved(line.format.whiteSpace)) preformattedLines.push(line);
    for (const segment of line.segments) {
      if (!segment.isSelected) continue;
      selectedLines.push(line);
      endsBeforeLine = !isLast && isBlankLine(line);
      return;
    }
  }

  function visit({ blocks }: ReadonlyContentModelBlockGroup): void {
    for (const block of blocks) {
      if (block.blockType === 'Paragraph') visitLine(block, block === blocks.at(-1));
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
    remainingLine: endsBeforeLine ? undefined : selectedLines[0],
    selectedLines: isCaret ? selectedLines : getSelectedParagraphs(model),
    preformattedLines,
    hasSelectedCells,
  };
}
