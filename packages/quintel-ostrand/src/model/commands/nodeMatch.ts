/*
 * Tests whether a node is an element of a given type, and optionally of a given kind, that carries
 * at least the wanted data. A bare type string is first widened to a match without data, which
 * accepts whatever data the node has.
 */
import { Element } from '../Element.ts';

/** What a node must be: its type, and at least these data. */
export interface NodeMatch {
  type?: string;
  data?: Readonly<Record<string, unknown>>;
}

export const toNodeMatch = (propertiesOrType: NodeMatch | string): NodeMatch =>
  typeof propertiesOrType === 'string' ? { type: propertiesOrType } : propertiesOrType;

/**
 * Extra keys in `whole` are ignored at each depth, and arrays compare by index, so `[1]` is
 * contained in `[1, 2]`.
 */
function contains(whole: unknown, part: unknown): boolean {
  if (typeof part !== 'object' || part === null) return Object.is(whole, part);
  if (typeof whole !== 'object' || whole === null) return false;
  return Object.entries(part).every(([key, value]) => contains(Reflect.get(whole, key), value));
}

export function createIsNodeMatch(type?: 'block' | 'inline') {
  return (node: unknown, properties: NodeMatch): node is Element => {
    if (!(node instanceof Element)) return false;
    if (type === 'block' && !node.isBlock) return false;
    if (type === 'inline' && !node.isInline) return false;
    return node.type === properties.type && contains(node.data, properties.data ?? {});
  };
}

export const isBlockMatch = createIsNodeMatch('block');
export const isInlineMatch = createIsNodeMatch('inline');
