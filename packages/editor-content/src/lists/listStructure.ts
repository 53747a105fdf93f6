import {
  addBlock,
  createListItem,
  createListLevel,
  createParagraph,
} from 'roosterjs-content-model-dom';
import type {
  ContentModelBlock,
  ContentModelBlockGroup,
  ContentModelHandler,
  ContentModelListItem,
  DomToModelContext,
  ElementProcessor,
} from 'roosterjs-content-model-types';

/** The containers whose content is being read, or has been. */
const enteredContainers = new WeakSet<ContentModelBlockGroup>();

/**
 * Reads the children of an element. The core moves the list of a quote or box into the list around that
 * box; this makes it a list of its own, as in table cells.
 */
export const keepListsApart =
  (processChildren: ElementProcessor<ParentNode>): ElementProcessor<ParentNode> =>
  (group, parent, context) => {
    const { listFormat } = context;
    const { levels, listParent } = listFormat;
    const isEntering =
      levels.length > 0 &&
      group.blockGroupType === 'FormatContainer' &&
      !enteredContainers.has(group);
    if (group.blockGroupType === 'FormatContainer') enteredContainers.add(group);
    if (!isEntering) {
      processChildren(group, parent, context);
      return;
    }
    Object.assign(listFormat, { levels: [], listParent: undefined });
    try {
      processChildren(group, parent, context);
    } finally {
      Object.assign(listFormat, { levels, listParent });
    }
  };

export const processChildren = keepListsApart((group, parent, context) =>
  context.defaultElementProcessors.child?.(group, parent, context),
);

/** Where the items of a sub-list interrupt the content of their parent item. */
interface Interruption {
  /** The first block of the parent item that follows. */
  blockIndex: number;
  /** The place behind the sub-list among all items. */
  itemIndex: number;
}

const interruptions = new WeakMap<ContentModelBlockGroup, Interruption[]>();

function noteInterruption(
  parentItem: ContentModelListItem,
  itemIndex: number,
  context: DomToModelContext,
): void {
  const known = interruptions.get(parentItem) ?? [];
  interruptions.set(parentItem, known);
  const last = known.at(-1);
  if (last && parentItem.blocks.slice(last.blockIndex).every(isBlank)) {
    last.itemIndex = itemIndex;
    return;
  }
  known.push({ blockIndex: parentItem.blocks.length, itemIndex });
  addBlock(parentItem, createParagraph(true, context.blockFormat));
}

const isBlank = (block: ContentModelBlock) =>
  block.blockType === 'Paragraph' && block.segments.length === 0;

/**
 * The core has all items of a list and its sub-lists in one row, and so moves what follows a sub-list
 * in front of it. This continues the parent item behind the sub-list, in an item without a marker.
 */
export function continueBehindSubLists(
  item: ContentModelListItem,
  items: ContentModelBlock[],
): void {
  for (const { blockIndex, itemIndex } of interruptions.get(item)?.toReversed() ?? []) {
    const blocks = item.blocks.splice(blockIndex);
    if (blocks.every(isBlank)) continue;
    const isMarked = item.blocks.every(isBlank);
    const levels = item.levels.map(({ listType, format, dataset }, index) =>
      createListLevel(
        listType,
        {
          ...format,
          startNumberOverride: undefined,
          ...(index === item.levels.length - 1 && !isMarked && { displayForDummyItem: 'block' }),
        },
        dataset,
      ),
    );
    const rest = createListItem(levels, item.formatHolder.format);
    rest.format = { ...item.format };
    rest.blocks = blocks;
    items.splice(itemIndex, 0, rest);
  }
  interruptions.delete(item);
}

/** Reads a list item so that neither its content nor that of the item around it changes places. */
export function keepItemsInOrder(
  group: ContentModelBlockGroup,
  context: DomToModelContext,
  processItem: () => void,
): void {
  const { blocks: items } = context.listFormat.listParent ?? group;
  const index = items.length;
  processItem();
  const item = items[index];
  if (item?.blockType === 'BlockGroup' && item.blockGroupType === 'ListItem') {
    continueBehindSubLists(item, items);
  }
  if (group.blockGroupType === 'ListItem') noteInterruption(group, items.length, context);
}

/**
 * Renders the children of a group with the lists in them apart from those around it. The core would
 * go on with the last list of a quote or cell when another list follows that.
 */
export function separateLists(
  render: ContentModelHandler<ContentModelBlockGroup>,
): ContentModelHandler<ContentModelBlockGroup> {
  return (doc, parent, group, context) => {
    const { listFormat } = context;
    const { nodeStack } = listFormat;
    listFormat.nodeStack = [];
    try {
      render(doc, parent, group, context);
    } finally {
      listFormat.nodeStack = nodeStack;
    }
  };
}
