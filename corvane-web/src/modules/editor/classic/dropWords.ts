import { findLine, isElement } from '../core/nodeTypes.ts';

/**
 * Drops words into the line under the pointer, where the browser would break a line of a quote. `edit`
 * runs the change as one step of the undo history.
 */
export function moveDroppedWords(body: HTMLElement, edit: (change: () => void) => void): void {
  const doc = body.ownerDocument;
  let dragged: Range | undefined;

  body.addEventListener('dragstart', ({ target }) => {
    const selection = doc.getSelection();
    const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
    const isText = range && !range.collapsed && !(isElement(target) && target.matches('img'));
    const line = isText && findLine(range.startContainer);
    dragged = line && line === findLine(range.endContainer) ? range.cloneRange() : undefined;
    // The drop may replace the dragged node, and the end of the drag with it.
    target?.addEventListener('dragend', () => (dragged = undefined), { once: true });
  });

  body.addEventListener(
    'drop',
    (event) => {
      const words = dragged;
      dragged = undefined;
      const place = doc.caretRangeFromPoint(event.clientX, event.clientY);
      if (!words || !place || !body.contains(place.startContainer)) return;
      event.preventDefault();
      event.stopPropagation();
      if (words.isPointInRange(place.startContainer, place.startOffset)) return;
      const isCopy = event.ctrlKey || event.altKey;
      const line = findLine(words.startContainer);
      edit(() => {
        const content = isCopy ? words.cloneContents() : words.extractContents();
        if (!line?.hasChildNodes() || line.textContent === '')
          line?.append(doc.createElement('br'));
        place.insertNode(content);
        const selection = doc.getSelection();
        selection?.removeAllRanges();
        selection?.addRange(place);
      });
    },
    true,
  );
}
