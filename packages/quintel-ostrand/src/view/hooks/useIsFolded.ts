import { useCallback, useRef, useSyncExternalStore } from 'react';
import { type EngineController, type GroupManager, isGroupCollapsed } from '../../engine/index.ts';
import { Block, type Node } from '../../model/index.ts';

/** Always false in an editor without groups. */
function useGroups(
  { groupManager }: EngineController,
  read: (groupManager: GroupManager) => boolean,
): boolean {
  const subscribe = useCallback(
    (listener: () => void) => {
      const subscription = groupManager?.groups$.subscribe(listener);
      return () => subscription?.unsubscribe();
    },
    [groupManager],
  );
  const latest = useRef(read);
  latest.current = read;
  // Another function would make React subscribe to it after each keystroke.
  const readLatest = useCallback(
    () => groupManager !== undefined && latest.current(groupManager),
    [groupManager],
  );
  return useSyncExternalStore(subscribe, readLatest);
}

/** Whether the block is hidden, because a group around it is collapsed. */
export function useIsFolded(controller: EngineController, node: Node): boolean {
  return useGroups(
    controller,
    (groupManager) =>
      Block.isBlock(node) &&
      groupManager
        .getNodeGroups(node)
        .some((group) => group.key !== node.key && isGroupCollapsed(group)),
  );
}

/** Whether the group that begins with the node is collapsed. */
export function useIsGroupCollapsed(controller: EngineController, { key }: Node): boolean {
  return useGroups(controller, (groupManager) => {
    const group = groupManager.getGroup(key);
    return group !== undefined && isGroupCollapsed(group);
  });
}
