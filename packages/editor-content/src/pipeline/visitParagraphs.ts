import type {
  ReadonlyContentModelBlockGroup,
  ReadonlyContentModelParagraph,
} from 'roosterjs-content-model-types';

/** Visits every paragraph in document order, including those in tables, lists and quotes. */
export function visitParagraphs(
  group: ReadonlyContentModelBlockGroup,
  visit: (paragraph: ReadonlyContentModelParagraph) => void,
): void {
  for (const block of group.blocks) {
    if (block.blockType === 'Paragraph') visit(block);
    if (block.blockType === 'BlockGroup') visitParagraphs(block, visit);
    if (block.blockType === 'Table') {
      for (const cell of block.rows.flatMap((row) => row.cells)) visitParagraphs(cell, visit);
    }
  }
}
