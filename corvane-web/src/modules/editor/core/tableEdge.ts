import { isElement, isText } from './nodeTypes.ts';

const cellSelector = 'td, th';

export const findCell = (node: Node) =>
  (isElement(node) ? node : node.parentElement)?.closest<HTMLTableCellElement>(cellSelector);

/** Whether nothing shows. Tab writes spaces that do. */
export const isBlank = (node: Node): boolean =>
  isText(node)
    ? !/[^ \t\r\n]/.test(node.data)
    : isElement(node) && !node.matches('br, img, hr, input') && [...node.childNodes].every(isBlank);

/** What is right before or after the caret, with nothing in between but the edge of its line. */
function findBeside(root: HTMLElement, caret: Range, isForward: boolean): Node | undefined {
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
  return node;
}

/** Like `findBeside`, but for an element that matches, which can be at the edge of others. */
function findElementBeside(
  root: HTMLElement,
  caret: Range,
  isForward: boolean,
  matches: (element: HTMLElement) => boolean,
): HTMLElement | undefined {
  let node = findBeside(root, caret, isForward);
  while (isElement(node) && !matches(node)) {
    node = [...node.childNodes].filter((child) => !isBlank(child)).at(isForward ? 0 : -1);
  }
  return isElement(node) ? node : undefined;
}

/**
 * Moves blocks that aren't shown away from the caret, to the end of the body: Backspace and Delete would join
 * them to a line, and hide that or bring them to light. Returns whether there is nothing else to delete.
 */
export function moveHiddenBlocks(root: HTMLElement, caret: Range, isForward: boolean): boolean {
  const isHidden = (element: HTMLElement) => getComputedStyle(element).display === 'none';
  const moved = new Set<HTMLElement>();
  for (;;) {
    const block = findElementBeside(root, caret, isForward, isHidden);
    if (!block || moved.has(block)) return block !== undefined;
    moved.add(block);
    root.append(block);
  }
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
  const isTable = ({ tagName }: HTMLElement) => tagName === 'TABLE';
  const table = findElementBeside(root, caret, isForward, isTable) as HTMLTableElement | undefined;
  const cell = table && [...table.rows].flatMap((row) => [...row.cells]).at(isForward ? 0 : -1);
  return cell && (isForward ? [cell, 0] : findEnd(cell));
}
