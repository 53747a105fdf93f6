import type { Document, Node } from '../../model/index.ts';

/**
 * The top-level nodes out of sight, for a reader who takes them from the end: the nearest above
 * comes first, then the nearest below, and so on.
 */
export function getInsivibleNodes({ nodes }: Document, visibles: readonly string[]): Node[] {
  if (visibles.length === 0) return [];
  const first = nodes.findIndex(({ key }) => key === visibles[0]);
  const last = nodes.findLastIndex(({ key }) => key === visibles.at(-1));
  const above = first < 0 ? [...nodes] : nodes.slice(0, first);
  const below = nodes.slice(last + 1).reverse();
  const result: Node[] = [];
  while (above.length > 0 || below.length > 0) {
    result.push(...above.splice(-1), ...below.splice(-1));
  }
  return result.reverse();
}
