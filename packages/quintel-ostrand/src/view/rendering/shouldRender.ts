import isDeepEqual from 'fast-deep-equal';
import type { EngineController } from '../../engine/index.ts';
import {
  type Document,
  Element,
  type Node,
  type NodePath,
  type Selection,
  type TextPoint,
} from '../../model/index.ts';

export interface EditableContentProps {
  controller: EngineController;
  document: Document;
  selection: Selection;
  isFocused: boolean;
  zoom: number;
}

/** Whether the editable content may keep what it has rendered. */
export function arePropsEqual(previous: EditableContentProps, next: EditableContentProps): boolean {
  const { controller } = next;
  // Meanwhile the changing blocks render by themselves.
  if (controller.hasHots()) return true;
  if (controller.shouldPrevHotUpdate(next.document, previous.document)) return false;
  return (
    previous.document === next.document &&
    previous.isFocused === next.isFocused &&
    previous.zoom === next.zoom &&
    isDeepEqual(previous.selection, next.selection)
  );
}

type KeysArguments = [
  prevSelection: Selection,
  selection: Selection,
  prevDocument: Document,
  document: Document,
];

let last: { args: KeysArguments; keys: ReadonlySet<string> } | undefined;

/** The nodes that a move of the selection concerns: those at its ends, and everything above them. */
export function getShouldRenderNodeKeys(...args: KeysArguments): ReadonlySet<string> {
  if (last?.args.every((arg, index) => arg === args[index])) return last.keys;
  const [prevSelection, selection, , document] = args;
  const keys = new Set<string>();
  if (selection !== prevSelection) {
    const previous = prevSelection.convertToTextPoints(document);
    const current = selection.convertToTextPoints(document);
    const add = ({ key }: TextPoint) => {
      keys.add(key);
      for (const ancestor of document.getAncestors(key)) keys.add(ancestor.key);
    };
    for (const name of ['start', 'end'] as const) {
      if (current[name] === previous[name]) continue;
      add(current[name]);
      add(previous[name]);
    }
  }
  last = { args, keys };
  return keys;
}

/** The element with the node at a path replaced. A path that leads nowhere changes nothing. */
export function replaceNodeIntoElement(
  origin: Element,
  path: NodePath | null | undefined,
  node: Node,
): Node {
  if (!path) return origin;
  const [index, ...rest] = path;
  if (index === undefined) return node;
  const child = origin.nodes[index];
  if (!child) return origin;
  let target: Node = node;
  if (rest.length > 0) {
    target = child instanceof Element ? replaceNodeIntoElement(child, rest, node) : child;
  }
  return target === child ? origin : origin.set('nodes', origin.nodes.with(index, target));
}
