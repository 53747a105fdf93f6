/*
 * Reads the text format of a table cell without changing the model. A grid position leads to the
 * cell that covers it, then to one representative paragraph, whose segments are reduced to the
 * values they have in common.
 */
import type {
  ContentModelBlockFormat,
  ContentModelSegmentFormat,
  ReadonlyContentModelBlock,
  ReadonlyContentModelParagraph,
  ReadonlyContentModelTable,
} from 'roosterjs-content-model-types';

const textFormatKeys = [
  'fontFamily',
  'fontSize',
  'textColor',
  'backgroundColor',
  'fontWeight',
  'italic',
  'underline',
  'strikethrough',
  'superOrSubScriptSequence',
  'letterSpacing',
  'lineHeight',
] as const;

export interface CellTextFormat {
  segmentFormat: ContentModelSegmentFormat;
  blockFormat: ContentModelBlockFormat;
}

/** The first paragraph with content. A nested table does not speak for the outer cell. */
export function firstParagraph(
  blocks: readonly ReadonlyContentModelBlock[],
): ReadonlyContentModelParagraph | undefined {
  let fallback: ReadonlyContentModelParagraph | undefined;
  for (const block of blocks) {
    if (block.blockType === 'Paragraph') {
      if (block.segments.some((segment) => segment.segmentType !== 'SelectionMarker')) return block;
      // Used when no paragraph has content, for example in a cell that holds nothing but the
      // caret.
      fallback ??= block;
    } else if (block.blockType === 'BlockGroup') {
      const nested = firstParagraph(block.blocks);
      if (nested) return nested;
    }
  }
  return fallback;
}

/** The text format of the cell that covers a grid position. */
export function getCellFormat(
  { rows }: ReadonlyContentModelTable,
  row: number,
  column: number,
): CellTextFormat | undefined {
  let top = row;
  let left = column;
  // Goes up first, then left along the top row. In a cell that covers rows 1 to 2 and columns 2 to
  // 3, position 2, 3 leads to 1, 2.
  while (top > 0 && rows[top]?.cells[left]?.spanAbove) top--;
  while (left > 0 && rows[top]?.cells[left]?.spanLeft) left--;
  const paragraph = firstParagraph(rows[top]?.cells[left]?.blocks ?? []);
  if (!paragraph) return undefined;

  const formats = paragraph.segments
    .filter(({ segmentType }) => segmentType === 'Text' || segmentType === 'Br')
    .map(({ format }) => format);
  const shared: ContentModelSegmentFormat = { ...formats[0] };
  for (const key of textFormatKeys) {
    const isMixed = formats.some((format) => format[key] !== shared[key]);
    // Bold next to normal text drops fontWeight, so the paragraph's own value shows through.
    // Without a paragraph format, the first segment's value stays.
    if (isMixed && paragraph.segmentFormat) delete shared[key];
  }
  const { textAlign, direction } = paragraph.format;
  return {
    segmentFormat: { ...paragraph.segmentFormat, ...shared },
    blockFormat: { ...(textAlign && { textAlign }), ...(direction && { direction }) },
  };
}
