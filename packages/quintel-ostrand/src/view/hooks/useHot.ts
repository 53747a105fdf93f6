import { useEffect } from 'react';
import type { EngineController } from '../../engine/index.ts';
import { Block, type Node } from '../../model/index.ts';

/** Calls `onHot` when the block changes while typing is held and nothing else renders. */
export function useHot(controller: EngineController, node: Node, onHot: () => void): void {
  const { enableHots } = controller;
  // The same block has another record after each change.
  const isBlock = Block.isBlock(node);
  const { key } = node;
  useEffect(() => {
    if (!enableHots || !isBlock) return;
    const current = controller.value.document.getNode(key);
    if (!current) return;
    const subscription = controller.subscribeHot(current, () => onHot());
    return () => controller.unsubscribeHot(current, subscription);
  }, [controller, enableHots, isBlock, key, onHot]);
}
