import { getCaretRect } from '#web/utils/getCaretRect.ts';
import { isElement } from './nodeTypes.ts';

/** Scrolls to a caret that a page sets and that is out of view. The browser does so only for the user. */
export function revealCaret(caret: Range): void {
  const { startContainer } = caret;
  const doc = startContainer.ownerDocument;
  if (!doc) return;

  let box = isElement(startContainer) ? startContainer : startContainer.parentElement;
  for (; box; box = box.parentElement) {
    if (box.scrollHeight <= box.clientHeight) continue;
    const isPage = box === doc.scrollingElement;
    const frame = box.getBoundingClientRect();
    const top = isPage ? 0 : frame.top;
    const { top: lineTop, bottom: lineBottom } = getCaretRect(caret);
    const isInView = lineTop >= top && lineBottom <= top + box.clientHeight;
    // In the middle, it stays in view when the toolbar above appears.
    if (!isInView) box.scrollTop += (lineTop + lineBottom - box.clientHeight) / 2 - top;
  }
}
