/** Remembers the user's selection in the editor while something else has the focus. */
export function createSelectionTracker(editorElement: HTMLElement) {
  const doc = editorElement.ownerDocument;
  let remembered: Range | undefined;

  function readRangeInEditor() {
    const selection = doc.getSelection();
    const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
    const isInside =
      range &&
      editorElement.contains(range.startContainer) &&
      editorElement.contains(range.endContainer);
    return isInside ? range.cloneRange() : undefined;
  }

  function onSelectionChange() {
    const range = readRangeInEditor();
    // Only a caret placed inside the editor means that the user has deselected.
    if (range) remembered = range.collapsed ? undefined : range;
  }

  doc.addEventListener('selectionchange', onSelectionChange);
  return {
    getLastRange(): Range | undefined {
      const range = readRangeInEditor();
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
