import { useCallback, useState } from 'react';
import type { EngineController } from '../../engine/index.ts';
import { isNodeSelected, type Node } from '../../model/index.ts';
import { useSelectionDataAtTheStartOfNextFrame } from './useSelectionData.ts';

/** Whether the node is selected. It follows in the next frame, also while selecting is held. */
export function usePendingSelected(controller: EngineController, node: Node): boolean {
  const [isSelected, setIsSelected] = useState(false);
  const { key } = node;
  const update = useCallback(() => {
    const { view, value } = controller;
    setIsSelected(isNodeSelected(view, view.getNode(key), value.selection));
  }, [controller, key]);
  useSelectionDataAtTheStartOfNextFrame(controller.selectionData$, key, update);
  return isSelected;
}
