/*
 * Keeps tables of the live editor in a scrolling div that the content model does not contain. When
 * the DOM is read, the div is passed over and remembered for its table; when the model is
 * rendered, that div is looked up and used again. The remaining functions add or remove the divs
 * directly in the DOM, and the plugin connects scrolling and export with them.
 */
import { createParagraph, reuseCachedElement } from 'roosterjs-content-model-dom';
import type {
  ContentModelBlockGroup,
  ContentModelBlockHandler,
  ContentModelTable,
  DomToModelContext,
  EditorPlugin,
  ElementProcessor,
  IEditor,
} from 'roosterjs-content-model-types';
import { renderChangedTable } from '../pipeline/unchangedContent.ts';

/** The box in which a wide table scrolls. It exists only in the live editor. */
export const TABLE_SCROLL_CLASS_NAME = 'corvane-table-scroll';

/**
 * Weak keys let an entry go together with its table model.
 */
const containerByTable = new WeakMap<ContentModelTable, HTMLElement>();

function isScrollContainer(node: unknown): node is HTMLDivElement {
  return node instanceof HTMLDivElement && node.classList.contains(TABLE_SCROLL_CLASS_NAME);
}

function createScrollContainer(doc: Document) {
  const container = doc.createElement('div');
  container.className = TABLE_SCROLL_CLASS_NAME;
  return container;
}

/** Otherwise, a caret at the edge of the container would count as one in the text around it. */
function endLine({ blocks }: ContentModelBlockGroup, { blockFormat }: DomToModelContext): void {
  const last = blocks.at(-1);
  const isOpen = last?.blockType === 'Paragraph' && last.segments.length > 0;
  // The implicit paragraph catches the text that follows without adding an element of its own.
  if (isOpen) blocks.push(createParagraph(true, blockFormat));
}

export const processTableScrollContainer: ElementProcessor<HTMLDivElement> = (
  group,
  element,
  context,
) => {
  if (!isScrollContainer(element)) {
    context.defaultElementProcessors.div?.(group, element, context);
    return;
  }
  endLine(group, context);
  // The children go into the same group, so the div leaves no block in the model.
  context.elementProcessors.child(group, element, context);
  endLine(group, context);
};

export const processTableWithScrollContainer: ElementProcessor<HTMLTableElement> = (
  group,
  element,
  context,
) => {
  const countBefore = group.blocks.length;
  context.defaultElementProcessors.table?.(group, element, context);
  // Searches only the blocks added by this call, so an earlier table in the group is not taken for
  // this one.
  const table = group.blocks.slice(countBefore).find((block) => block.blockType === 'Table');
  if (table && isScrollContainer(element.parentElement)) {
    containerByTable.set(table, element.parentElement);
  }
};

export const renderTableWithScrollContainer: ContentModelBlockHandler<ContentModelTable> = (
  doc,
  parent,
  table,
  context,
  refNode,
) => {
  const renderTable = context.defaultModelHandlers.table;
  // A table without rows also counts as empty here, because every() is true for an empty list.
  if (!context.allowCacheElement || table.rows.every((row) => row.cells.length === 0)) {
    return renderTable(doc, parent, table, context, refNode);
  }

  // The map is asked only if no cached element with a parent exists. A parent that is not a scroll
  // container leads to a new one.
  const known = table.cachedElement?.parentElement ?? containerByTable.get(table);
  const container = isScrollContainer(known) ? known : createScrollContainer(doc);
  let nextNode = refNode;
  if (container === known) {
    // Reusing the container keeps the user's scroll position.
    nextNode = reuseCachedElement(parent, container, refNode, context.rewriteFromModel);
  } else {
    // The new container goes in front of refNode, which therefore remains the next node to return.
    parent.insertBefore(container, refNode);
    context.rewriteFromModel.addedBlockElements.push(container);
  }

  containerByTable.set(table, container);
  renderChangedTable(container, table, context, () => {
    // Rendering starts at the first child and returns the node after the table. Whatever follows
    // from there is left over from before and is removed.
    let stale = renderTable(doc, container, table, context, container.firstChild);
    while (stale) {
      // Read before the removal, since a detached node has no next sibling.
      const following = stale.nextSibling;
      container.removeChild(stale);
      if (stale instanceof HTMLElement) context.rewriteFromModel.removedBlockElements.push(stale);
      stale = following;
    }
  });
  return nextNode;
};

/** For content that was written into the root directly. */
export function restoreTableScrollContainers(root: HTMLElement): void {
  for (const table of root.querySelectorAll('table')) {
    // Makes a repeated call harmless, as tables that already have their box are skipped.
    if (isScrollContainer(table.parentNode)) continue;
    const container = createScrollContainer(root.ownerDocument);
    // The container takes the table's place before the table moves into it; the other way round,
    // the position would be lost.
    table.before(container);
    container.append(table);
  }
}

export function removeTableScrollContainers(root: HTMLElement): void {
  for (const container of root.querySelectorAll(`div.${TABLE_SCROLL_CLASS_NAME}`)) {
    container.replaceWith(...container.childNodes);
  }
}

/** Tells the core about scrolling inside a table's box, and keeps the boxes out of exports. */
export function createTableScrollPlugin(root: HTMLElement): EditorPlugin {
  let editor: IEditor | undefined;
  const onScroll = (rawEvent: Event) => {
    // Scrolling of the root itself or of other elements arrives here too and is ignored.
    if (isScrollContainer(rawEvent.target)) {
      editor?.triggerEvent('scroll', { rawEvent, scrollContainer: rawEvent.target });
    }
  };
  return {
    getName: () => 'TableScroll',
    initialize(instance) {
      editor = instance;
      // Scroll events of elements do not bubble, so the root sees them only in the capture phase.
      // Removing the listener needs the same function and flag.
      root.addEventListener('scroll', onScroll, true);
    },
    dispose() {
      root.removeEventListener('scroll', onScroll, true);
      editor = undefined;
    },
    onPluginEvent(event) {
      // Works on the cloned root, so the boxes in the editor stay.
      if (event.eventType === 'extractContentWithDom')
        removeTableScrollContainers(event.clonedRoot);
    },
  };
}
