/*
 * Remembers which `li` stands for a list item of the model, so that the live element can be found
 * from the item. Reading and rendering both write to one map, where the latest element replaces
 * the earlier one. The lookup also considers the element that the core has cached, and checks both
 * against the root.
 */
import { setParagraphNotImplicit } from 'roosterjs-content-model-dom';
import type {
  ContentModelBlockHandler,
  ContentModelListItem,
  ElementProcessor,
  ReadonlyContentModelListItem,
} from 'roosterjs-content-model-types';
import { keepItemsInOrder } from '../lists/listStructure.ts';

/**
 * Keyed by the item object itself: a copy of an item has no entry, and an entry doesn't keep its
 * item alive.
 */
const listItemElementByModel = new WeakMap<ReadonlyContentModelListItem, HTMLLIElement>();

export const processListItemWithModelElement: ElementProcessor<HTMLLIElement> = (
  group,
  element,
  context,
) => {
  // Within a list the core adds items to the list's parent, which may not be `group`.
  const { blocks } = context.listFormat.listParent ?? group;
  const countBefore = blocks.length;
  keepItemsInOrder(group, context, () =>
    context.defaultElementProcessors.li?.(group, element, context),
  );
  // With three blocks before and four after, the new item is `blocks[3]`. If none or several were
  // added, no element is recorded.
  const added = blocks.length === countBefore + 1 ? blocks[countBefore] : undefined;
  if (added?.blockType === 'BlockGroup' && added.blockGroupType === 'ListItem') {
    listItemElementByModel.set(added, element);
  }
};

export const renderListItemWithModelElement: ContentModelBlockHandler<ContentModelListItem> = (
  doc,
  parent,
  listItem,
  context,
  refNode,
) => {
  // Behind bare text that stands above a block, a click would put the caret at the start of the line.
  listItem.blocks.slice(0, -1).forEach(setParagraphNotImplicit);
  // Nested items set their own callback and pass the call on to this one, hence the comparison
  // with `listItem`.
  const previous = context.onNodeCreated;
  context.onNodeCreated = (model, node) => {
    if (model === listItem && node instanceof HTMLLIElement) {
      listItemElementByModel.set(listItem, node);
    }
    previous?.(model, node);
  };
  try {
    return context.defaultModelHandlers.listItem(doc, parent, listItem, context, refNode);
  } finally {
    context.onNodeCreated = previous;
  }
};

/** The `li` that shows a list item, when exactly one candidate is inside the root. */
export function getLiveListItemElement(root: HTMLElement, listItem: ReadonlyContentModelListItem) {
  // The set merges equal candidates, which would otherwise count as two and give no result.
  const candidates = new Set([listItem.cachedElement, listItemElementByModel.get(listItem)]);
  const live = [...candidates].filter((item) => item?.tagName === 'LI' && root.contains(item));
  return live.length === 1 ? live[0] : undefined;
}
