import { isElement } from './nodeTypes.ts';

/** Scrolls to a caret that a page sets and that is out of view. The browser does so only for the user. */
export function revealCaret({ startContainer, startOffset }: Range): void {
  const doc = startContainer.ownerDocument;
  const line = doc?.createRange();
  if (!doc || !line) return;
  // A caret beside an element has no place of its own.
  const beside =
    startContainer.childNodes[startOffset] ?? startContainer.childNodes[startOffset - 1];
  if (beside) line.selectNode(beside);
  else line.setStart(startContainer, startOffset);

  let box = isElement(startContainer) ? startContainer : startContainer.parentElement;
  for (; box; box = box.parentElement) {
    if (box.scrollHeight <= box.clientHeight) continue;
    const isPage = box === doc.scrollingElement;
    const frame = box.getBoundingClientRect();
    const top = isPage ? 0 : frame.top;
    const { top: lineTop, bottom: lineBottom } = line.getBoundingClientRect();
    const isInView = lineTop >= top && lineBottom <= top + box.clientHeight;
    // In the middle, it stays in view when the toolbar above appears.
    if (!isInView) box.scrollTop += (lineTop + lineBottom - box.clientHeight) / 2 - top;
  }
}
