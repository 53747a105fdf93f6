import type { EngineController } from 'quintel-ostrand/engine';
import { Block, type Node, Text } from 'quintel-ostrand/model';

/** Whether the node is all that the document has: one plain paragraph without text. */
export function isPlaceholderVisible({ value }: EngineController, node: Node): boolean {
  const { nodes } = value.document;
  if (nodes.length !== 1 || nodes[0]?.key !== node.key) return false;
  if (!Block.isBlock(node) || node.type !== 'paragraph') return false;
  const { blockquote, jc, ind, list } = node.data;
  const isAligned = jc !== undefined && jc !== null && jc !== 'left';
  if (blockquote || isAligned || ind || list) return false;
  return Text.isTextList(node.nodes) && node.text === '';
}
