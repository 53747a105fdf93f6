import type { CoreApiMap } from 'roosterjs-content-model-types';
import { isElement } from './nodeTypes.ts';

const isVoid = (node: Node) => isElement(node) && node.matches('br, hr, img, input');

/**
 * The core looks for the ends of a selection among the children of elements. If it ends in one that has
 * none, as a horizontal line, all that follows would count as selected.
 */
export const keepSelectionEnds: Partial<CoreApiMap> = {
  getDOMSelection(core) {
    const selection = core.originalApi.getDOMSelection(core);
    if (selection?.type !== 'range') return selection;
    const { startContainer, endContainer, collapsed } = selection.range;
    if (!isVoid(startContainer) && !isVoid(endContainer)) return selection;
    const range = selection.range.cloneRange();
    if (isVoid(endContainer) && !collapsed) range.setEndAfter(endContainer);
    if (isVoid(startContainer)) range.setStartBefore(startContainer);
    if (collapsed) range.collapse(true);
    return { ...selection, range };
  },
};
