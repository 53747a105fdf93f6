import { useCallback, useRef, useSyncExternalStore } from 'react';
import { type EngineController, isGroupCollapsed } from '../../engine/index.ts';
import { Block, type Node } from '../../model/index.ts';

function useGroups<Result>(controller: EngineController, read: () => Result): Result {
  const { groups$ } = controller.groupManager;
  const subscribe = useCallback(
    (listener: () => void) => {
      const subscription = groups$.subscribe(listener);
      return () => subscription.unsubscribe();
    },
    [groups$],
  );
  const latest = useRef(read);
  latest.current = read;
  // Another function would make React subscribe to it after each keystroke.
  const readLatest = useCallback(() => latest.current(), []);
  return useSyncExternalStore(subscribe, readLatest);
}

/** Whether the block is hidden, because a group around it is collapsed. */
export function useIsFolded(controller: EngineController, node: Node): boolean {
  return useGroups(
    controller,
    () =>
      Block.isBlock(node) &&
      controller.groupManager
        .getNodeGroups(node)
        .some((group) => group.key !== node.key && isGroupCollapsed(group)),
  );
}

/** Whether the group that begins with the node is collapsed. */
export function useIsGroupCollapsed(controller: EngineController, { key }: Node): boolean {
  return useGroups(controller, () => {
    const group = controller.groupManager.getGroup(key);
    return group !== undefined && isGroupCollapsed(group);
  });
}
