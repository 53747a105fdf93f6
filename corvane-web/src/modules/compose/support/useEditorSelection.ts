/*
 * Follows the document's selection and keeps its range in state while the range lies wholly within
 * the editor. Events trigger at most one update per throttle period, with a final one for those
 * that were skipped. Cleanup removes the listeners and both timers.
 */
import { useEffect, useState } from 'react';

const throttleMs = 100;
const selectionEvents = ['selectionchange', 'keyup', 'mouseup', 'click'];

/** The selected range while it lies inside the editor. Pass a stable function. */
export function useEditorSelection(getRoot: () => HTMLElement | undefined): Range | undefined {
  const [selected, setSelected] = useState<Range>();

  useEffect(() => {
    const ownerDocument = getRoot()?.ownerDocument;
    const listening = new AbortController();
    let throttleTimer: ReturnType<typeof setTimeout> | undefined;
    let hasSkippedEvent = false;

    function update() {
      const selection = ownerDocument?.getSelection();
      const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
      setSelected(range && getRoot()?.contains(range.commonAncestorContainer) ? range : undefined);
    }

    function updateThrottled() {
      // With events at 0, 30 and 60 ms, the first updates at once and the others only set this
      // flag. The timer then updates once more at 100 ms, so the last selection isn't lost.
      hasSkippedEvent = throttleTimer !== undefined;
      if (hasSkippedEvent) return;
      update();
      throttleTimer = setTimeout(() => {
        throttleTimer = undefined;
        if (hasSkippedEvent) updateThrottled();
      }, throttleMs);
    }

    for (const type of selectionEvents) {
      ownerDocument?.addEventListener(type, updateThrottled, { signal: listening.signal });
    }
    // Picks up a selection that was there before the listeners, without waiting for an event.
    const firstUpdate = setTimeout(update);
    return () => {
      listening.abort();
      clearTimeout(firstUpdate);
      clearTimeout(throttleTimer);
    };
  }, [getRoot]);

  return selected;
}
