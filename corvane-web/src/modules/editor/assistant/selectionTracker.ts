/** The selection or caret in the editor. */
export function getSelectedRange(editorElement: HTMLElement): Range | undefined {
  const selection = editorElement.ownerDocument.getSelection();
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
  const isInside =
    range &&
    editorElement.contains(range.startContainer) &&
    editorElement.contains(range.endContainer);
  return isInside ? range.cloneRange() : undefined;
}

/**
 * Remembers the user's selection in the editor while something else has the focus. It may have lost
 * its `firstSelection` already.
 */
export function createSelectionTracker(editorElement: HTMLElement, firstSelection?: Range) {
  const doc = editorElement.ownerDocument;
  let remembered = firstSelection?.collapsed ? undefined : firstSelection;

  function onSelectionChange() {
    const range = getSelectedRange(editorElement);
    // Only a caret placed inside the editor means that the user has deselected.
    if (range) remembered = range.collapsed ? undefined : range;
  }

  doc.addEventListener('selectionchange', onSelectionChange);
  return {
    getLastRange(): Range | undefined {
      const range = getSelectedRange(editorElement);
      if (range && !range.collapsed) remembered = range;
      return remembered;
    },
    destroy: () => doc.removeEventListener('selectionchange', onSelectionChange),
  };
}

/** Only the last call of a burst runs. */
export function createDebounce<Args extends unknown[]>(
  run: (...args: Args) => void,
  delayMs: number,
) {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return {
    fn(...args: Args) {
      clearTimeout(timer);
      timer = setTimeout(() => run(...args), delayMs);
    },
    destroy: () => clearTimeout(timer),
  };
}
