import type { EditorController } from '../EditorController.ts';
import { type Block, Inline } from '../Element.ts';
import type { TextPoint } from '../Point.ts';
import type { DistanceUnit } from '../pointNavigation.ts';
import { deleteBackwardAtRange, deleteForwardAtRange } from './deletion.ts';

export type Boundary = number | ((block: Block, offset: number) => number);

/**
 * Returns the command of a delete key. A boundary function counts the characters from the offset in
 * the block to where the deletion ends, such as the start of the line.
 */
export function createDeleteBoundry(dir: 'backward' | 'forward') {
  const isBackward = dir === 'backward';
  return function deleteBoundray(
    controller: EditorController,
    boundary: Boundary = 1,
    unit: DistanceUnit = 'offset',
  ) {
    const { document, selection } = controller.value;
    const { anchor } = selection;
    let count = typeof boundary === 'number' ? boundary : 1;
    if (anchor.isTextPoint) {
      const block = document.getClosestBlock(anchor.key);
      if (!block) return controller;
      if (typeof boundary === 'function') {
        const characters = boundary(block, block.getOffset(anchor.key) + anchor.offset);
        count = characters + countPlacesInVoids(controller, anchor, characters, isBackward);
      }
    }
    const deleteAt = isBackward ? deleteBackwardAtRange : deleteForwardAtRange;
    return controller.command(deleteAt, selection, count, unit);
  };
}

/** The caret walks through a mention in two places, or one, whatever the length of its text. */
function countPlacesInVoids(
  controller: EditorController,
  anchor: TextPoint,
  characters: number,
  isBackward: boolean,
): number {
  const { document } = controller.value;
  const line = document.assertParent(anchor.key).nodes;
  const index = line.findIndex(({ key }) => key === anchor.key);
  const siblings = isBackward ? line.slice(0, index).reverse() : line.slice(index + 1);
  const { length } = document.assertNode(anchor.key).text;
  let left = characters - (isBackward ? anchor.offset : length - anchor.offset);
  let places = 0;
  for (const sibling of siblings) {
    if (left < 0) break;
    left -= sibling.text.length;
    if (!Inline.isInline(sibling) || !controller.query('isVoid', sibling)) continue;
    places += (controller.query('shouldSkipPointIn', sibling) ? 1 : 2) - sibling.text.length;
  }
  return places;
}
