import { type RefObject, useLayoutEffect } from 'react';
import type { EngineController } from '../../engine/index.ts';

export const CURSOR_BLINK_ANIMATION_TIME = 530;

/** A placeholder shows where a drop would go. */
export type CaretMode = 'placeholder' | 'caret';

/** Shows the caret for one interval, hides it for the next, and so on; steadily during typing. */
export function useBlinkAnimation(
  caret: RefObject<HTMLElement | null>,
  point: string,
  controller: EngineController,
  mode: CaretMode = 'caret',
): void {
  useLayoutEffect(() => {
    const element = caret.current;
    if (!element || point === '') return;
    if (mode === 'placeholder') {
      element.style.opacity = '0.5';
      return;
    }
    let isNextShown = true;
    const toggle = () => {
      if (controller.isPending && controller.pendingType === 'input') {
        element.style.opacity = '1';
        return;
      }
      element.style.opacity = isNextShown ? '1' : '0';
      isNextShown = !isNextShown;
    };
    toggle();
    const timer = setInterval(toggle, CURSOR_BLINK_ANIMATION_TIME);
    return () => clearInterval(timer);
  }, [caret, point, controller, mode]);
}
