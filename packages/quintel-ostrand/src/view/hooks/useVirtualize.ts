import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import type { EngineController, Visibles } from '../../engine/index.ts';
import type { ScrollTarget } from '../dom/scrolling.ts';

export interface VirtualizeResult {
  /** Another number for each rendering that scrolling asks for. */
  virtualizeId: number;
  beforePlaceholderHeight: number;
  afterPlaceholderHeight: number;
  placeholderMarginTop: number;
  placeholderMarginBottom: number;
  readonly visibles: Visibles;
}

/**
 * Lets a long document have only the blocks near the visible part in the page. Returns null if all
 * of them are rendered, which is also the case while the host zooms the editor.
 */
export function useVirtualize(
  controller: EngineController,
  container: { readonly current: HTMLElement | null },
  getScrollableContainer: () => ScrollTarget,
  zoom = 1,
): [result: VirtualizeResult, setVirtualizeId: (id: number) => void] | null {
  const [id, setVirtualizeId] = useState(0);
  const { virtualizeManager: manager, isVirtualizeActive } = controller;
  const isActive = manager !== undefined && isVirtualizeActive && zoom === 1;
  // biome-ignore lint/correctness/useExhaustiveDependencies: hosts pass another getter each time.
  useEffect(() => {
    if (!isActive || !container.current) {
      manager?.suspend();
      return;
    }
    const scroller = getScrollableContainer();
    manager.configView({
      editorContainer: container.current,
      scrollContainer: scroller instanceof HTMLElement ? scroller : document.documentElement,
      // The blocks have to be there before the scrolled frame is shown.
      triggerViewUpdate: (next) => flushSync(() => setVirtualizeId(next)),
    });
    manager.start();
    const frame = requestAnimationFrame(() => void manager.initView());
    return () => {
      cancelAnimationFrame(frame);
      manager.suspend();
    };
  }, [manager, isActive, container]);
  if (!isActive) return null;
  const output = manager.outputManager;
  const result: VirtualizeResult = {
    virtualizeId: manager.virtualizeId || id,
    beforePlaceholderHeight: output.beforePlaceholderHeight,
    afterPlaceholderHeight: output.afterPlaceholderHeight,
    placeholderMarginTop: output.placeholderMarginTop,
    placeholderMarginBottom: output.placeholderMarginBottom,
    // Made when somebody reads it: it has an entry for each block.
    get visibles() {
      return output.visibles;
    },
  };
  return [result, setVirtualizeId];
}
