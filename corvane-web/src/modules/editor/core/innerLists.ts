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
} from 'roosterjs-content-model-types';

type Body = ShallowMutableContentModelDocument;
type Group = ReadonlyContentModelBlockGroup;

const isItem = ({ blockGroupType }: Group) => blockGroupType === 'ListItem';

const asBody = (body: Body, group: Group): Body =>
  group === body ? body : { ...body, blocks: mutateBlock(group).blocks };

/** A segment, cell, or block without segments, as a horizontal line. */
interface Selectable {
  isSelected?: boolean;
}

/** Returns the selected cells, and what else is selected with the groups from around it up to the body. */
function findSelected(body: Body) {
  const cells: Selectable[] = [];
  const parts: [part: Selectable, path: readonly Group[]][] = [];
  iterateSelections(
    body,
    (path, place, block, segments) => {
      const cell = place?.table.rows[place.rowIndex]?.cells[place.colIndex];
      if (block) {
        mutateBlock(block);
        for (const part of segments ?? [block as Selectable]) parts.push([part, path]);
      } else if (cell) cells.push(mutateBlock(cell));
    },
    { includeListFormatHolder: 'never' },
  );
  return { cells, parts };
}

interface ListPart {
  selected: Set<Selectable>;
  /** The list item that a quote or table with this list is in. */
  outerItem?: Group | undefined;
}

/** Returns the parts of the body in which the core finds the selected list items. */
function findListParts(
  body: Body,
  selected: ReturnType<typeof findSelected>['parts'],
): Map<Group, ListPart> {
  const parts = new Map<Group, ListPart>();
  const movedItems = new Set<Group | undefined>();
  for (const [selectable, path] of selected) {
    // The path leads from the innermost group to the body.
    const item = path.findIndex(isItem);
    const outer = path.findIndex((group, index) => index > item && isItem(group));
    const root = (item >= 0 && path[outer - 1]) || body;
    const part = parts.get(root) ?? { selected: new Set(), outerItem: path[outer] };
    part.selected.add(selectable);
    parts.set(root, part);
    const isInCell = path.slice(0, item).some((group) => group.blockGroupType === 'TableCell');
    if (!isInCell) movedItems.add(path[item]);
  }
  for (const [root, { outerItem }] of parts) {
    if (root !== body && movedItems.has(outerItem)) parts.delete(root);
  }
  return parts;
}

/**
 * Runs a command for the selected list items. The core doesn't look for lists inside of list items, as in
 * a quote or table there, and would fail: each of them is edited as if it were the whole body.
 */
export function editLists(body: Body, edit: (part: Body) => boolean): boolean {
  const { cells, parts: found } = findSelected(body);
  const selected = found.map(([part]) => [part, part.isSelected] as const);
  const parts = findListParts(body, found);
  const [[only, part] = []] = parts;
  if (parts.size <= 1 && (!part || part.selected.size === selected.length)) {
    return edit(asBody(body, only ?? body));
  }

  for (const cell of cells) delete cell.isSelected;
  let isChanged = false;
  for (const [root, part] of parts) {
    for (const [selectable] of selected) selectable.isSelected = part.selected.has(selectable);
    if (edit(asBody(body, root))) isChanged = true;
  }
  for (const [selectable, wasSelected] of selected) selectable.isSelected = wasSelected;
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
