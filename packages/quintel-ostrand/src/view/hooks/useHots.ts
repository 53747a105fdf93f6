import { useEffect } from 'react';
import type { EngineController, Hot, PendingType } from '../../engine/index.ts';

/** Calls back with the blocks that change while typing is held, and nothing else renders. */
export function useHots(
  controller: EngineController,
  onHots: (hots: readonly Hot[]) => void,
  pendingType?: PendingType,
  disabled = false,
): void {
  const isOn = controller.enableHots && !disabled;
  useEffect(() => {
    if (!isOn) return;
    const subscription = controller.subscribeHots((hots) => {
      if (!pendingType || controller.pendingType === pendingType) onHots(hots);
    });
    return () => subscription.unsubscribe();
  }, [controller, isOn, onHots, pendingType]);
}
