import { useEffect, useState } from 'react';
import type { EngineController } from '../../engine/index.ts';
import { isNodeSelected, type Node } from '../../model/index.ts';

/** Whether the node is selected. It follows in the next frame, also while selecting is held. */
export function usePendingSelected(controller: EngineController, node: Node): boolean {
  const [isSelected, setIsSelected] = useState(false);
  const { key } = node;
  useEffect(() => {
    let frame = 0;
    const subscription = controller.selectionData$.subscribe(() => {
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(() => {
        const { view, value } = controller;
        setIsSelected(isNodeSelected(view, view.getNode(key), value.selection));
      });
    });
    return () => {
      subscription.unsubscribe();
      cancelAnimationFrame(frame);
    };
  }, [controller, key]);
  return isSelected;
}
