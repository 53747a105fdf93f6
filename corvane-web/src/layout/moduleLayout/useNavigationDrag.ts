import { useLifecycleTimeout } from 'corvane-component';
import { useRef, useState } from 'react';
import {
  type NavigationCollapseDrag,
  resolveNavigationDragWidth,
} from './resolveNavigationDragWidth.ts';

export const NAVIGATION_SNAP_ANIMATE_MS = 160;

export interface NavigationDragOptions {
  /** Given by modules whose navigation can collapse. */
  navigationCollapseDrag?: NavigationCollapseDrag;
  /** Called when a drag ends expanded. Without it, the navigation cannot be resized. */
  onNavigationWidthChange?: (width: number) => void;
  /** Called with true when a drag ends collapsed; an expansion shows only as a new width. */
  onNavigationCollapsedChange?: (isCollapsed: boolean) => void;
  /** Called as soon as a drag crosses a threshold, so that the content can change its form. */
  onNavigationCollapsedPreview?: (isCollapsed: boolean) => void;
}

/** Previews the navigation's width during a drag and commits it once, at the end. */
export function useNavigationDrag(navigationWidth: number, options: NavigationDragOptions) {
  const { navigationCollapseDrag: collapseDrag } = options;
  const [previewWidth, setPreviewWidth] = useState<number>();
  const [isSnapping, setIsSnapping] = useState(false);
  const [spacerWidth, setSpacerWidth] = useState<number>();
  const collapsedInDrag = useRef<boolean>(undefined);
  const startTimeout = useLifecycleTimeout();

  function moveTo(pointerWidth: number) {
    const wasCollapsed =
      collapsedInDrag.current ?? navigationWidth < (collapseDrag?.minExpandedWidth ?? 0);
    const { width, action } = resolveNavigationDragWidth({
      pointerWidth,
      isCollapsed: wasCollapsed,
      collapseDrag,
    });
    if (action !== 'none') {
      collapsedInDrag.current = action === 'collapse';
      options.onNavigationCollapsedPreview?.(collapsedInDrag.current);
    }
    return { width, action, isCollapsed: collapsedInDrag.current ?? wasCollapsed };
  }

  function reset() {
    collapsedInDrag.current = undefined;
    setPreviewWidth(undefined);
    setIsSnapping(false);
  }

  function onDrag(pointerWidth: number, abort: () => void) {
    const { width, action } = moveTo(pointerWidth);
    if (action === 'collapse' && collapseDrag?.exitDragOnCollapse) {
      options.onNavigationCollapsedChange?.(true);
      setSpacerWidth(previewWidth ?? navigationWidth);
      startTimeout(() => setSpacerWidth(undefined), NAVIGATION_SNAP_ANIMATE_MS);
      reset();
      abort();
      return;
    }
    if (action !== 'none') {
      setIsSnapping(true);
      // Afterwards the edge follows the pointer without lag again.
      startTimeout(() => setIsSnapping(false), NAVIGATION_SNAP_ANIMATE_MS);
    }
    setPreviewWidth(width);
  }

  function onDragEnd(pointerWidth: number) {
    const { width, isCollapsed } = moveTo(pointerWidth);
    reset();
    // Storing a collapsed column's width would overwrite the one that the user chose.
    if (isCollapsed) options.onNavigationCollapsedChange?.(true);
    else options.onNavigationWidthChange?.(width);
  }

  return { width: previewWidth ?? navigationWidth, isSnapping, spacerWidth, onDrag, onDragEnd };
}
