import {
  deleteSelection,
  getSelectedSegmentsAndParagraphs,
  iterateSelections,
  mutateBlock,
  normalizeContentModel,
} from 'roosterjs-content-model-dom';
import type {
  FormatContentModelContext,
  ReadonlyContentModelBlockGroup,
  ShallowMutableContentModelDocument,
  ShallowMutableContentModelSegment,
  ShallowMutableContentModelTableCell,
} from 'roosterjs-content-model-types';

type Body = ShallowMutableContentModelDocument;
type Group = ReadonlyContentModelBlockGroup;

const isItem = ({ blockGroupType }: Group) => blockGroupType === 'ListItem';

const asBody = (body: Body, group: Group): Body =>
  group === body ? body : { ...body, blocks: mutateBlock(group).blocks };

interface ListPart {
  segments: Set<ShallowMutableContentModelSegment>;
  /** The list item that a quote or table with this list is in. */
  outerItem?: Group | undefined;
}

/** Returns the parts of the body in which the core finds the selected list items. */
function findListParts(body: Body): Map<Group, ListPart> {
  const parts = new Map<Group, ListPart>();
  const movedItems = new Set<Group | undefined>();
  for (const [segment, , path] of getSelectedSegmentsAndParagraphs(body, false, true, true)) {
    // The path leads from the innermost group to the body.
    const item = path.findIndex(isItem);
    const outer = path.findIndex((group, index) => index > item && isItem(group));
    const root = (item >= 0 && path[outer - 1]) || body;
    const part = parts.get(root) ?? { segments: new Set(), outerItem: path[outer] };
    part.segments.add(segment);
    parts.set(root, part);
    const isInCell = path.slice(0, item).some((group) => group.blockGroupType === 'TableCell');
    if (!isInCell) movedItems.add(path[item]);
  }
  for (const [root, { outerItem }] of parts) {
    if (root !== body && movedItems.has(outerItem)) parts.delete(root);
  }
  return parts;
}

function findSelectedCells(body: Body): ShallowMutableContentModelTableCell[] {
  const cells: ShallowMutableContentModelTableCell[] = [];
  iterateSelections(
    body,
    (_path, place, block) => {
      const cell = block ? undefined : place?.table.rows[place.rowIndex]?.cells[place.colIndex];
      if (cell) cells.push(mutateBlock(cell));
    },
    { includeListFormatHolder: 'never' },
  );
  return cells;
}

/**
 * Runs a command for the selected list items. The core doesn't look for lists inside of list items, as in
 * a quote or table there, and would fail: each of them is edited as if it were the whole body.
 */
export function editLists(body: Body, edit: (part: Body) => boolean): boolean {
  const selected = getSelectedSegmentsAndParagraphs(body, false, true, true).map(
    ([segment]) => [segment, segment.isSelected] as const,
  );
  const parts = findListParts(body);
  const [[only, part] = []] = parts;
  if (parts.size <= 1 && (!part || part.segments.size === selected.length)) {
    return edit(asBody(body, only ?? body));
  }

  const cells = findSelectedCells(body);
  for (const cell of cells) delete cell.isSelected;
  let isChanged = false;
  for (const [root, { segments }] of parts) {
    for (const [segment] of selected) segment.isSelected = segments.has(segment);
    if (edit(asBody(body, root))) isChanged = true;
  }
  for (const [segment, wasSelected] of selected) segment.isSelected = wasSelected;
  for (const cell of cells) cell.isSelected = true;
  return isChanged;
}

/**
 * Returns the part of the body in which to insert lines, after removing what they replace. Into a quote or
 * box of a list item, the core would insert those of a list in front of that item.
 */
export function findInsertRoot(body: Body, context?: FormatContentModelContext): Body {
  const [[, , path] = []] = getSelectedSegmentsAndParagraphs(body, false);
  const [root] = path ?? [];
  if (root?.blockGroupType !== 'FormatContainer' || !path?.some(isItem)) return body;
  // Otherwise, the space before the caret would be one between words, and get lost at the end of the line.
  if (deleteSelection(body, [], context).deleteResult === 'range') normalizeContentModel(body);
  return asBody(body, root);
}
