/*
 * Corrects the selection after each release of the mouse. If one end lies in a cell or caption and
 * the other in an element around it, the outer end is moved to the near edge of that cell. A
 * selection between two separate cells is left alone.
 */
import { BaseObject } from '../../class/BaseObject.ts';
import * as domUtils from '../../dom/domUtils.ts';
import type { Editor } from '../types.ts';

/** Keeps a selection that the mouse has drawn out of a table cell inside that cell. */
export class Enhance extends BaseObject {
  static override className = 'Enhance';

  initPlugin(editor: Editor): void {
    editor.on('mouseup', () => {
      const range = editor.selection.getRange();
      const { startContainer, endContainer } = range;
      const findCell = (node: Node) =>
        domUtils.findSelfOrParents(node, 'td, th, caption', editor.getBody());
      const startCell = findCell(startContainer);
      const endCell = findCell(endContainer);

      const startsOutside = endCell && reachesAround(startContainer, endCell);
      const endsOutside = startCell && reachesAround(endContainer, startCell);
      if (startsOutside) range.setStartAtFirst(endCell);
      if (endsOutside) range.setEndAtLast(startCell);
      if (startsOutside || endsOutside) range.select(true);
    });
  }
}

/**
 * `contains` is also true for the node itself, and an end directly in the cell needs no
 * correction.
 */
const reachesAround = (node: Node, cell: Node) => node !== cell && node.contains(cell);
