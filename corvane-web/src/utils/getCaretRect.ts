/** Where a caret is. Beside an element, such as the break of an empty line, it has no place of its own. */
export function getCaretRect({ startContainer, startOffset }: Range): DOMRect {
  const line = new Range();
  const beside =
    startContainer.childNodes[startOffset] ?? startContainer.childNodes[startOffset - 1];
  if (beside) line.selectNode(beside);
  else line.setStart(startContainer, startOffset);
  return line.getBoundingClientRect();
}
