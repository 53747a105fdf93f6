import {
  deleteSelection,
  getSelectedSegmentsAndParagraphs,
  mutateBlock,
  normalizeContentModel,
} from 'roosterjs-content-model-dom';
import type {
  FormatContentModelContext,
  ReadonlyContentModelBlockGroup,
  ShallowMutableContentModelDocument,
} from 'roosterjs-content-model-types';

type Body = ShallowMutableContentModelDocument;

const isItem = ({ blockGroupType }: ReadonlyContentModelBlockGroup) =>
  blockGroupType === 'ListItem';

/** The groups around each selected segment, from the innermost to the body. */
const listPaths = (body: Body) =>
  getSelectedSegmentsAndParagraphs(body, false).map(([, , path]) => path);

const asBody = (body: Body, group: ReadonlyContentModelBlockGroup): Body =>
  group === body ? body : { ...body, blocks: mutateBlock(group).blocks };

/**
 * Returns the part of the body in which the core finds the selected list items. It doesn't look for lists
 * inside of list items, as in a quote or table there, and would fail. Returns undefined if the selection
 * leads out of such a part.
 */
export function findListRoot(body: Body): Body | undefined {
  const roots = new Set(
    listPaths(body).map((path) => {
      const item = path.findIndex(isItem);
      const outerItem = path.findIndex((group, index) => index > item && isItem(group));
      return (item >= 0 && path[outerItem - 1]) || body;
    }),
  );
  const [root = body] = roots;
  return roots.size > 1 ? undefined : asBody(body, root);
}

/**
 * Returns the part of the body in which to insert lines, after removing what they replace. Into a quote or
 * box of a list item, the core would insert those of a list in front of that item.
 */
export function findInsertRoot(body: Body, context?: FormatContentModelContext): Body {
  const [path] = listPaths(body);
  const [root] = path ?? [];
  if (root?.blockGroupType !== 'FormatContainer' || !path?.some(isItem)) return body;
  deleteSelection(body, [], context);
  normalizeContentModel(body);
  return asBody(body, root);
}
