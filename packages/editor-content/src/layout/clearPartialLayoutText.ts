import { getSelectedSegmentsAndParagraphs, mutateSegment } from 'roosterjs-content-model-dom';
import type {
  ReadonlyContentModelBlockGroup,
  ReadonlyContentModelDocument,
} from 'roosterjs-content-model-types';
import { isFlexRow } from './layoutBoxes.ts';

export function hasUnselectedContent(group: ReadonlyContentModelBlockGroup): boolean {
  return group.blocks.some((block) => {
    if (block.blockType === 'BlockGroup') return hasUnselectedContent(block);
    if (block.blockType !== 'Paragraph') return true;
    return block.segments.some(
      (segment) =>
        !segment.isSelected &&
        segment.segmentType !== 'SelectionMarker' &&
        !(segment.segmentType === 'Text' && segment.text === ''),
    );
  });
}

/** The flex rows around a segment, innermost first, up to the nearest cell or list item. */
function flexRowsOn(path: readonly ReadonlyContentModelBlockGroup[]) {
  const end = path.findIndex(
    ({ blockGroupType: type }) => type === 'TableCell' || type === 'ListItem',
  );
  return path
    .slice(0, end < 0 ? undefined : end)
    .filter((group) => group.blockGroupType === 'FormatContainer' && isFlexRow(group.format));
}

/**
 * Clears the format of text selected in part of a flex row, which the core would tear apart.
 * Returns false when the core's own command should run instead.
 */
export function clearPartialLayoutText(model: ReadonlyContentModelDocument): boolean {
  const selected = getSelectedSegmentsAndParagraphs(model, false, true);
  const types = selected.map(([segment]) => segment.segmentType);
  if (!types.includes('Text')) return false;
  if (types.some((type) => type !== 'Text' && type !== 'SelectionMarker')) return false;

  const rowsBySegment = selected.map(([, , path]) => flexRowsOn(path));
  const row = rowsBySegment[0]?.find((it) => rowsBySegment.every((rows) => rows.includes(it)));
  if (!row || !hasUnselectedContent(row)) return false;

  for (const [readonlySegment, paragraph] of selected) {
    if (!paragraph) continue;
    mutateSegment(paragraph, readonlySegment, (segment) => {
      segment.format = { ...model.format };
      delete segment.code;
      delete segment.link?.format.textColor;
    });
  }
  return true;
}
