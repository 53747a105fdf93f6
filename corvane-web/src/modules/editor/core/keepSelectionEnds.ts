import type { CoreApiMap } from 'roosterjs-content-model-types';
import { isElement } from './nodeTypes.ts';
import { isBlank } from './tableEdge.ts';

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

/**
 * Corrects the ends of a selection for the core, which looks for them among the children of elements. If
 * it ends in one that has none, as a horizontal line, all that follows would count as selected. If it
 * begins right before a table at the start of the text, what is typed would land there, not in the cell.
 */
export const keepSelectionEnds: Partial<CoreApiMap> = {
  getDOMSelection(core) {
    const selection = core.originalApi.getDOMSelection(core);
    if (selection?.type === 'table') {
      // Shift and the down arrow select a row below the last one.
      const lastRow = selection.table.rows.length - 1;
      return selection.lastRow > lastRow ? { ...selection, lastRow } : selection;
    }
    if (selection?.type !== 'range') return selection;
    const { startContainer, endContainer, collapsed } = selection.range;
    const firstCell = collapsed ? undefined : findFirstCell(selection.range);
    if (!firstCell && !isVoid(startContainer) && !isVoid(endContainer)) return selection;
    const range = selection.range.cloneRange();
    if (isVoid(endContainer) && !collapsed) range.setEndAfter(endContainer);
    if (isVoid(startContainer)) range.setStartBefore(startContainer);
    if (firstCell) range.setStart(firstCell, 0);
    if (collapsed) range.collapse(true);
    return { ...selection, range };
  },
};
