import { type RefObject, useCallback, useLayoutEffect, useRef } from 'react';
import type { EngineController } from '../../engine/index.ts';

export const CURSOR_BLINK_ANIMATION_TIME = 530;

/** A placeholder shows where a drop would go. */
export type CaretMode = 'placeholder' | 'caret';

function setOpacity({ style }: HTMLElement, opacity: string): void {
  if (style.opacity !== opacity) style.opacity = opacity;
}

/**
 * Shows the caret for one interval, hides it for the next, and so on; steadily during typing. Returns
 * what has to be called after each move.
 */
export function useBlinkAnimation(
  caret: RefObject<HTMLElement | null>,
  hasPoint: boolean,
  controller: EngineController,
  mode: CaretMode = 'caret',
): () => void {
  const movedAt = useRef(0);
  const keepShown = useCallback(() => {
    movedAt.current = performance.now();
    if (caret.current) setOpacity(caret.current, mode === 'placeholder' ? '0.5' : '1');
  }, [caret, mode]);
  useLayoutEffect(keepShown, [keepShown]);

  const isBlinking = hasPoint && mode !== 'placeholder';
  // One timer for all moves: setting another takes as long as much else that a letter needs.
  useLayoutEffect(() => {
    const element = caret.current;
    if (!element || !isBlinking) return;
    let timer: ReturnType<typeof setTimeout>;
    const blink = () => {
      const past = performance.now() - movedAt.current;
      const isTyping = controller.isPending && controller.pendingType === 'input';
      const isShown = isTyping || Math.floor(past / CURSOR_BLINK_ANIMATION_TIME) % 2 === 0;
      setOpacity(element, isShown ? '1' : '0');
      const left = CURSOR_BLINK_ANIMATION_TIME - (past % CURSOR_BLINK_ANIMATION_TIME);
      timer = setTimeout(blink, left);
    };
    blink();
    return () => clearTimeout(timer);
  }, [caret, controller, isBlinking]);
  return keepShown;
}
