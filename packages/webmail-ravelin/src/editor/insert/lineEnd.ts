import { isElement } from '../../dom/domUtils.ts';
import * as domHelper from '../dom/domHelper.ts';

/** Takes out what browsers put behind copied lines whose last break was selected, too. */
export function takeLineEnd(copied: ParentNode): Element | undefined {
  const last = [...copied.childNodes].findLast(
    (node) => !domHelper.isBookmarkNode(node) && !domHelper.isWhitespace(node),
  );
  if (!last || !isElement(last) || !last.matches('.Apple-interchange-newline')) return undefined;
  last.remove();
  return last;
}
