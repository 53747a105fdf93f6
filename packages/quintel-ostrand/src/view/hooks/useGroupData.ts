import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import type { EngineController, NodeGroup } from '../../engine/index.ts';
import { Element, type Node } from '../../model/index.ts';
import { useControllerStatic } from '../controllerContext.ts';

/** A group that is a node of the view stands for the node that it begins with. */
function findGroupStart({ view }: EngineController, node: Node): Node {
  const index = node.key.indexOf('-group');
  return (index > 0 && view.getNode(node.key.slice(0, index))) || node;
}

/** Selects from the groups that a node is in, the innermost first. */
export function useGroupData<Result>(
  node: Node,
  selector: (groups: NodeGroup[]) => Result,
  defaultValue: Result,
): Result {
  const controller = useControllerStatic();
  const { groupManager } = controller;
  const start = findGroupStart(controller, node);
  const [result, setResult] = useState<Result>(() => {
    // Whether a node is folded has to be right from the first frame on.
    const selected = selector(groupManager?.getNodeGroups(start) ?? []);
    return typeof selected === 'boolean' ? selected : defaultValue;
  });
  const latest = useRef({ selector, start });
  useLayoutEffect(() => {
    latest.current = { selector, start };
  });
  const isElement = start instanceof Element;
  // biome-ignore lint/correctness/useExhaustiveDependencies: another node has other groups.
  useEffect(() => {
    if (!isElement || !groupManager) return;
    const subscription = groupManager.groups$.subscribe(() => {
      const { current } = latest;
      const selected = current.selector(groupManager.getNodeGroups(current.start));
      setResult(() => selected);
    });
    return () => subscription.unsubscribe();
  }, [groupManager, isElement, start.key]);
  return result;
}
