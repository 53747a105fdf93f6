import type { ContentModelBlock, ContentModelBlockHandler } from 'roosterjs-content-model-types';

/**
 * Renders a block, and returns the node behind it. When that node has become a part of the block, as a
 * table does that is quoted, the core would go on inside the block and remove what is there.
 */
export const renderBlock: ContentModelBlockHandler<ContentModelBlock> = (
  doc,
  parent,
  block,
  context,
  refNode,
) => {
  const next = context.defaultModelHandlers.block(doc, parent, block, context, refNode);
  if (!next || next.parentNode === parent || !parent.contains(next)) return next;
  let rendered: Node = next;
  while (rendered.parentNode && rendered.parentNode !== parent) rendered = rendered.parentNode;
  const [list] = context.listFormat.nodeStack;
  if (list?.refNode === next) list.refNode = rendered.nextSibling;
  return rendered.nextSibling;
};
