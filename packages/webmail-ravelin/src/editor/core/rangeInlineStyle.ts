import { isElement, remove } from '../../dom/domUtils.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { EditorRange } from '../types.ts';
import { isText } from './boundary.ts';
import { dtd } from './dtd.ts';

/** Wraps the covered content in elements of this tag, and makes the range cover these. */
export function applyInlineStyle(
  range: EditorRange,
  tagName: string,
  attributes: Record<string, string> = {},
): void {
  const wrappers = listInlineRuns(range, tagName).map((run) => {
    const wrapper = range.document.createElement(tagName);
    domHelper.setAttributes(wrapper, attributes);
    run[0]?.before(wrapper);
    wrapper.append(...run);
    return wrapper;
  });
  const [first] = wrappers;
  const last = wrappers.at(-1);
  if (!first || !last) return;
  range.setStartBefore(first).setEndAfter(last);
  // An element inside can have a value of its own, which the new one replaces.
  for (const wrapper of wrappers) domHelper.mergeChild(wrapper, attributes);
}

/** Unwraps the elements of these tags in the range. One that reaches out of it is split first. */
export function removeInlineStyle(range: EditorRange, tagNames: string | readonly string[]): void {
  const names = [tagNames].flat().map((name) => name.toUpperCase());
  if (range.collapsed || names.length === 0) return;
  const bookmark = range.createBookmark();
  if (bookmark.id || !bookmark.end) return;
  const { start, end } = bookmark;
  for (const marker of [start, end]) {
    const outermost = domHelper.findParents(marker, false, ({ tagName }) =>
      names.includes(tagName),
    )[0];
    if (!outermost) continue;
    domHelper.splitAround(marker, outermost);
    for (const half of [marker.previousSibling, outermost]) {
      if (domHelper.isEmptyInlineElement(half)) half?.remove();
    }
  }
  const inner = range.document.createRange();
  inner.setStartAfter(start);
  inner.setEndBefore(end);
  const root = inner.commonAncestorContainer;
  const elements = isElement(root) ? [...root.querySelectorAll<HTMLElement>(names.join())] : [];
  for (const element of elements) if (inner.intersectsNode(element)) remove(element, true);
  range.moveToBookmark(bookmark);
}

/** The covered inline nodes, in runs of siblings. Splits texts that are covered in part. */
function listInlineRuns(range: EditorRange, tagName: string): ChildNode[][] {
  if (range.collapsed) return [];
  isolateTexts(range);
  const covered = range.toNative();
  const runs: ChildNode[][] = [];

  function collect(parent: Node): void {
    const mayHoldTag = !isElement(parent) || !!dtd[parent.tagName]?.[tagName];
    let run: ChildNode[] = [];
    for (const child of listCoveredChildren(parent, covered)) {
      if (mayHoldTag && (isText(child) || isCoveredInline(child, covered))) {
        if (run.length === 0) runs.push(run);
        run.push(child);
        continue;
      }
      collect(child);
      run = [];
    }
  }
  const root = covered.commonAncestorContainer;
  collect(isText(root) ? (root.parentNode ?? root) : root);
  return runs.filter((run) => !isLayoutOnly(run));
}

function isolateTexts(range: EditorRange): void {
  const { endContainer, endOffset } = range;
  if (isText(endContainer) && endOffset < endContainer.length) endContainer.splitText(endOffset);
  const { startContainer, startOffset } = range;
  if (isText(startContainer) && startOffset > 0 && startOffset < startContainer.length) {
    const covered = startContainer.splitText(startOffset);
    range.setStart(covered, 0);
    if (endContainer === startContainer) range.setEnd(covered, covered.length);
    // The new text has moved the end's place among its siblings.
    else if (endContainer === startContainer.parentNode) range.setEnd(endContainer, endOffset + 1);
  }
  range.txtToElmBoundary();
}

/** Those that the range touches. Asking the range for each child would take long in a long mail. */
function listCoveredChildren(parent: Node, covered: Range): ChildNode[] {
  const { startContainer, startOffset, endContainer, endOffset } = covered;
  const first =
    startContainer === parent
      ? parent.childNodes[startOffset]
      : (findChildAround(startContainer, parent) ?? parent.firstChild);
  const last =
    endContainer === parent
      ? parent.childNodes[endOffset - 1]
      : (findChildAround(endContainer, parent) ?? parent.lastChild);
  const children: ChildNode[] = [];
  if (!last) return children;
  for (let child = first; child; child = child.nextSibling) {
    children.push(child);
    if (child === last) return children;
  }
  // The range ends before it begins: it lies between two children.
  return [];
}

function findChildAround(node: Node, parent: Node): ChildNode | undefined {
  if (!parent.contains(node)) return undefined;
  let child = node;
  while (child.parentNode && child.parentNode !== parent) child = child.parentNode;
  return child as ChildNode;
}

function isCoveredInline(node: Node, covered: Range): boolean {
  return (
    isElement(node) &&
    !domHelper.isBlockElm(node) &&
    !node.contains(covered.startContainer) &&
    !node.contains(covered.endContainer) &&
    ![...node.querySelectorAll('*')].some(domHelper.isBlockElm)
  );
}

/** White space between blocks, which nobody sees. */
function isLayoutOnly(run: readonly ChildNode[]): boolean {
  const sides = [run[0]?.previousSibling, run.at(-1)?.nextSibling];
  return run.every(domHelper.isWhitespace) && sides.some(domHelper.isBlockElm);
}
