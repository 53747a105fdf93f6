import { Block, Element, type Node } from './Element.ts';
import { type AnyPoint, EdgePoint, TextPoint } from './Point.ts';

/** What the model asks the plug-ins about a node; a query without a result counts as false. */
export interface NodeQueries {
  query(name: string, ...args: unknown[]): unknown;
}

export const asks = (controller: NodeQueries, name: string, subject: unknown): boolean =>
  Boolean(controller.query(name, subject));

/** Whether a node is selected as a whole, by points at its edges. */
export function isSelectableBlock(node: Node, controller: NodeQueries): boolean {
  return (
    Boolean(controller.query('isEdgeSelectable', node)) ||
    (Block.isBlock(node) && Boolean(controller.query('isVoid', node)))
  );
}

/** The caret place at the start or end of a node. */
export function pointAtNodeEdge(
  controller: NodeQueries,
  node: Node,
  where: 'start' | 'end',
): AnyPoint {
  const isStart = where === 'start';
  const leaf =
    node instanceof Element ? (isStart ? node.getFirstNode() : node.getLastNode()) : node;
  const chain = node instanceof Element ? [...node.getAncestors(leaf.key), leaf] : [node];
  const selectable = chain.find((each) => isSelectableBlock(each, controller));
  // Without a text inside, an element has no other place than its edge.
  const whole = selectable ?? (leaf instanceof Element ? leaf : undefined);
  if (whole) return new EdgePoint({ key: whole.key, edge: isStart ? 'before' : 'after' });
  return new TextPoint({ key: leaf.key, offset: isStart ? 0 : leaf.text.length });
}
