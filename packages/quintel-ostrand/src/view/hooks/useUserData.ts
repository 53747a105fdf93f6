import { useCallback, useEffect, useRef, useSyncExternalStore } from 'react';
import { GROUP_COLLAPSED_KEY, getUuid } from '../../engine/index.ts';
import { Element, type Node } from '../../model/index.ts';
import { useControllerStatic } from '../controllerContext.ts';

/** What the user has set for a node, such as whether it is folded. */
export function useUserData(node: Node, key: string): unknown {
  const controller = useControllerStatic();
  const uuid = getUuid(node);
  const subscribe = useCallback(
    (notify: () => void) => {
      const subscription = controller.userData?.update$.subscribe((update) => {
        if (update.uuid === uuid || update.uuid === '*') notify();
      });
      return () => subscription?.unsubscribe();
    },
    [controller, uuid],
  );
  return useSyncExternalStore(subscribe, () => {
    if (!(node instanceof Element)) return undefined;
    // Groups of the view have the key of the node that they begin with.
    const [documentKey = ''] = node.key.split('-');
    const current = uuid && controller.value.document.getNode(documentKey);
    const element = current instanceof Element ? current : node;
    return controller.userData ? controller.userData.read(element, key) : element.data[key];
  });
}

/** The same; where a long document is partly rendered, it also folds the node's group. */
export function useUserDataHack(node: Node, key: string): unknown {
  const controller = useControllerStatic();
  const data = useUserData(node, key);
  const previous = useRef(data);
  useEffect(() => {
    if (previous.current === data) return;
    previous.current = data;
    if (key !== 'fold' || !controller.virtualizeManager) return;
    try {
      controller.groupManager?.mergeGroupData(node.key, { [GROUP_COLLAPSED_KEY]: data ?? false });
    } catch (error) {
      console.warn('mergeGroupData failed', error);
    }
  }, [controller, data, key, node.key]);
  return data;
}
