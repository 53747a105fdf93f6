import { isElement } from '../../dom/domUtils.ts';
import {
  isBlockElm,
  isBody,
  isBookmarkNode,
  isEmptyNode,
  isFillChar,
  isText,
  withoutFillChar,
} from './nodeTests.ts';

type RangeStart = Pick<Range, 'startContainer' | 'startOffset'>;

/** 1 if nothing stands between the start of a block (not of the body) and that of the range. */
export function isStartInblock({ startContainer, startOffset }: RangeStart): 0 | 1 {
  if (hasContentBefore(startContainer, startOffset)) return 0;
  let node: Node | null = startContainer;
  while (node && !isBlockElm(node) && !isBody(node)) {
    if (!isUnseen(node.previousSibling)) return 0;
    node = node.parentNode;
  }
  return node && !isBody(node) ? 1 : 0;
}

function hasContentBefore(container: Node, offset: number): boolean {
  if (isText(container)) return withoutFillChar(container.data.slice(0, offset)) !== '';
  // In an empty line, the caret can be behind the line break.
  if (offset === 1 && isElement(container) && isEmptyNode(container)) return false;
  return offset > 0 && !isUnseen(container.childNodes[offset - 1]);
}

/** Whether the node and all before it are nothing that a user sees. */
function isUnseen(last: Node | null | undefined): boolean {
  for (let node = last; node; node = node.previousSibling) {
    if (!isFillChar(node) && !isBookmarkNode(node)) return false;
  }
  return true;
}

/** Whether the range starts at the very end of the node, which holds that start. */
export function isInNodeEndBoundary(
  { startContainer, startOffset }: RangeStart,
  node: Node,
): boolean {
  const length = isText(startContainer) ? startContainer.length : startContainer.childNodes.length;
  if (startOffset !== length) return false;
  for (let inner: Node | null = startContainer; inner && inner !== node; inner = inner.parentNode) {
    if (inner.nextSibling) return false;
  }
  return true;
}
