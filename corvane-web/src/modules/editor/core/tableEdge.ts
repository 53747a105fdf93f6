import { isElement, isText } from './nodeTypes.ts';

const cellSelector = 'td, th';

export const findCell = (node: Node) =>
  (isElement(node) ? node : node.parentElement)?.closest<HTMLTableCellElement>(cellSelector);

/** Whether nothing shows. Tab writes spaces that do. */
export const isBlank = (node: Node): boolean =>
  isText(node)
    ? !/[^ \t\r\n]/.test(node.data)
    : isElement(node) && !node.matches('br, img, hr, input') && [...node.childNodes].every(isBlank);

/** The table right before or after the caret, with nothing in between but the edge of its line. */
function findTableBeside(root: HTMLElement, caret: Range, isForward: boolean) {
  const { startContainer, startOffset } = caret;
  if (isText(startContainer)) {
    const { data } = startContainer;
    const between = isForward ? data.slice(startOffset) : data.slice(0, startOffset);
    if (between !== '') return undefined;
  }
  const next = (node: Node) => (isForward ? node.nextSibling : node.previousSibling);
  let parent: Node = (isText(startContainer) && startContainer.parentNode) || startContainer;
  let node: Node | null = isText(startContainer)
    ? next(startContainer)
    : (startContainer.childNodes[isForward ? startOffset : startOffset - 1] ?? null);
  let hasLineBreak = false;
  for (;;) {
    while (node && (isBlank(node) || (isForward && !hasLineBreak && node.nodeName === 'BR'))) {
      // The last line break of a line doesn't show, or makes an empty one.
      hasLineBreak ||= node.nodeName === 'BR';
      node = next(node);
    }
    if (node) break;
    // At the start of a list item, Backspace first takes its marker away.
    const edges = isForward ? cellSelector : `${cellSelector}, li`;
    const isEdge = parent === root || (isElement(parent) && parent.matches(edges));
    if (isEdge || !parent.parentNode) return undefined;
    node = next(parent);
    parent = parent.parentNode;
  }
  while (isElement(node) && node.tagName !== 'TABLE') {
    const children: Node[] = [...node.childNodes].filter((child) => !isBlank(child));
    const child = children.at(isForward ? 0 : -1);
    if (!child) return undefined;
    node = child;
  }
  return isElement(node) ? (node as HTMLTableElement) : undefined;
}

type Place = [node: Node, offset: number];

function findEnd(container: Node): Place {
  const last = container.lastChild;
  if (isText(last)) return [last, last.length];
  if (last?.nodeName === 'BR') return [container, container.childNodes.length - 1];
  return last?.hasChildNodes() ? findEnd(last) : [container, container.childNodes.length];
}

/** Where the caret goes when it is right beside a table and moves into that. */
export function findPlaceInTableBeside(
  root: HTMLElement,
  caret: Range,
  isForward: boolean,
): Place | undefined {
  const table = findTableBeside(root, caret, isForward);
  const cell = table && [...table.rows].flatMap((row) => [...row.cells]).at(isForward ? 0 : -1);
  return cell && (isForward ? [cell, 0] : findEnd(cell));
}
