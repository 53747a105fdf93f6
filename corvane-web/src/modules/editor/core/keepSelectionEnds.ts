import type { CoreApiMap, DOMSelection } from 'roosterjs-content-model-types';
import { isElement, isText } from './nodeTypes.ts';
import { findCell, isBlank } from './tableEdge.ts';

const isVoid = (node: Node) => isElement(node) && node.matches('br, hr, img, input');

/** The first cell, if the selection leads from right before a table into it. */
function findFirstCell({ startContainer, startOffset, endContainer }: Range) {
  let next: Node | undefined = startContainer.childNodes[startOffset];
  while (isElement(next) && next.contains(endContainer)) {
    if (next.tagName === 'TABLE') return next.querySelector('td, th') ?? undefined;
    next = [...next.childNodes].find((child) => !isBlank(child));
  }
  return undefined;
}

/** The text that a selection ends right behind, if it ends in the element around that. */
function findLastText({ endContainer, endOffset, collapsed }: Range) {
  const { lastChild, childNodes } = endContainer;
  const isBehind = !collapsed && endOffset === childNodes.length;
  return isBehind && isText(lastChild) && !isBlank(lastChild) ? lastChild : undefined;
}

/** Whether a selection begins in a cell and ends outside of it. */
function leavesCell(selection: DOMSelection | null): boolean {
  if (selection?.type !== 'range' || selection.range.collapsed) return false;
  const cell = findCell(selection.range.startContainer);
  return cell ? !cell.contains(selection.range.endContainer) : false;
}

/**
 * Corrects the ends of a selection for the core, which looks for them among the children of elements. If
 * it ends in one that has none, as a horizontal line, all that follows would count as selected. If it
 * begins right before a table at the start of the text, what is typed would land there, not in the cell; up
 * to the start of that cell, nothing is selected yet.
 * If it ends behind a text in which the caret was before, only the part before that caret would count.
 */
export const keepSelectionEnds: Partial<CoreApiMap> = {
  createContentModel(core, option, selectionOverride) {
    // Where the core only updates the selection of its last model, nothing behind the cell is selected.
    if (!selectionOverride && leavesCell(core.api.getDOMSelection(core))) {
      core.cache.cachedModel = undefined;
      core.cache.cachedSelection = undefined;
    }
    return core.originalApi.createContentModel(core, option, selectionOverride);
  },
  getDOMSelection(core) {
    const selection = core.originalApi.getDOMSelection(core);
    if (selection?.type === 'table') {
      // Shift and the down arrow select a row below the last one.
      const lastRow = selection.table.rows.length - 1;
      return selection.lastRow > lastRow ? { ...selection, lastRow } : selection;
    }
    if (selection?.type !== 'range') return selection;
    const { startContainer, endContainer, endOffset } = selection.range;
    const firstCell = findFirstCell(selection.range);
    const isBeforeCell = endContainer === firstCell && endOffset === 0;
    const collapsed = selection.range.collapsed || isBeforeCell;
    const lastText = findLastText(selection.range);
    if (!firstCell && !lastText && !isVoid(startContainer) && !isVoid(endContainer)) {
      return selection;
    }
    const range = selection.range.cloneRange();
    if (isVoid(endContainer) && !collapsed) range.setEndAfter(endContainer);
    if (lastText) range.setEnd(lastText, lastText.length);
    if (isVoid(startContainer)) range.setStartBefore(startContainer);
    if (collapsed) range.collapse(true);
    else if (firstCell) range.setStart(firstCell, 0);
    return { ...selection, range };
  },
  setDOMSelection(core, selection, skipSelectionChangedEvent) {
    // When the focus returns, the core selects the picture or cells again that it has kept. It would find
    // them selected already, and leave the page's own caret at the start of the text.
    const isKept = selection === core.selection.selection && core.domHelper.hasFocus();
    if (isKept && core.domHelper.getSelectionRange()?.collapsed) core.selection.selection = null;
    core.originalApi.setDOMSelection(core, selection, skipSelectionChangedEvent);
  },
};
