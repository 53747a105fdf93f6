import type { EditorController } from '../EditorController.ts';
import { Block, Element, Inline } from '../Element.ts';
import { Path } from '../Path.ts';
import { type AnyPoint, EdgePoint, TextPoint } from '../Point.ts';
import { correctPointInsideInlineOrBlock } from '../pointNavigation.ts';
import { Text } from '../Text.ts';
import { insertNodeByPath, mergeNodeByPath, splitDescendantsByKey } from './nodes.ts';

// A line is an element that holds texts and inlines.

/**
 * Joins neighbouring texts, so that a word stays one word, and puts an empty text wherever a caret
 * would have no place: beside a mention, and in an element without content.
 */
export function tidyLine(controller: EditorController, key: string): void {
  const { document } = controller.value;
  const line = document.getNode(key);
  if (!(line instanceof Element) || line.nodes.some(Block.isBlock)) return;
  if (controller.query('isVoid', line)) return;
  const path = document.assertPath(key);
  const { nodes } = line;
  // From the end, so that the places of earlier children stay.
  for (let index = nodes.length; index >= 0; index -= 1) {
    const [left, right] = [nodes[index - 1], nodes[index]];
    if (left instanceof Text && right instanceof Text) {
      mergeNodeByPath(controller, [...path, index]);
    } else if (!(left instanceof Text) && !(right instanceof Text)) {
      insertNodeByPath(controller, path, index, Text.create());
    }
  }
  for (const node of nodes) if (node instanceof Inline) tidyLine(controller, node.key);
}

/**
 * Moves a point that lies inside a picture or mention to one of its edges. Beside an inline, that is
 * a place in a text.
 */
export function leaveVoid(
  controller: EditorController,
  point: AnyPoint,
  edge: 'before' | 'after',
): AnyPoint {
  const { document } = controller.value;
  const isVoid = (node: Element) => Boolean(controller.query('isVoid', node));
  const outermost = document.getFurthsest(point.key, isVoid);
  const place = outermost ? new EdgePoint({ key: outermost.key, edge }) : point;
  const node = document.getNode(place.key);
  if (place.isTextPoint || node instanceof Text) return place.convertToTextPoint(document);
  if (!(node instanceof Inline)) return place;
  const isBefore = place.edge === 'before';
  const path = document.assertPath(place.key);
  const sibling = isBefore
    ? document.getPreviousSiblingByPath(path)
    : document.getNextSiblingByPath(path);
  if (sibling instanceof Text) {
    return new TextPoint({ key: sibling.key, offset: isBefore ? sibling.text.length : 0 });
  }
  const text = Text.create();
  insertNodeByPath(controller, Path.parent(path), (path.at(-1) ?? 0) + (isBefore ? 0 : 1), text);
  return new TextPoint({ key: text.key, offset: 0 });
}

/** Moves a point at the edge of a link out of it, so that the link can stay whole. */
export function leaveLink(controller: EditorController, line: Element, at: TextPoint): TextPoint {
  const outside = controller.query(correctPointInsideInlineOrBlock, at);
  return outside.isTextPoint && line.hasNode(outside.key) ? outside : at;
}

/** Splits a block in two and returns the second. */
export function splitBlockAt(controller: EditorController, block: Element, at: TextPoint): Element {
  const point = leaveLink(controller, block, at);
  splitDescendantsByKey(controller, block.key, point.key, point.offset);
  const { document } = controller.value;
  const second = document.assertElementByPath(Path.increment(document.assertPath(block.key)));
  tidyLine(controller, block.key);
  tidyLine(controller, second.key);
  return controller.value.document.assertElement(second.key);
}
