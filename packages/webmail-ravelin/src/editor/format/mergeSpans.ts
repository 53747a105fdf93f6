import { remove } from '../../dom/domUtils.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { EditorRange } from '../types.ts';

const borderNone = /(^|;)\s*border\s*:\s*none\s*;?/i;

/**
 * Tidies the spans around a range that was just formatted. Only spans without other attributes than
 * their style are merged: a variable or a mention is more than its look.
 */
export function mergesibling(range: EditorRange, command: string, value?: unknown): void {
  const { collapsed } = range;
  const bookmark = range.createBookmark();
  if (bookmark.id) return;
  const { start, end } = bookmark;
  const container = collapsed || !end ? findBlock(start) : domHelper.getCommonAncestor(start, end);
  const clearsBorder = command === 'fontborder' && value === 'none';
  for (const span of (container as Element | null)?.querySelectorAll('span') ?? []) {
    if (!span.isConnected || domHelper.isBookmarkNode(span)) continue;
    if (takeBorderNone(span)) continue;
    if (!clearsBorder) mergeNext(span, command);
    mergeWithParent(span);
    if (span.isConnected) inheritBackground(span);
  }
  range.moveToBookmark(bookmark);
}

function findBlock(node: Node): Node | null {
  let { parentNode } = node;
  while (parentNode && !domHelper.isBlockElm(parentNode)) ({ parentNode } = parentNode);
  return parentNode;
}

/** Removes the border from a style, and the span if that was all it had. */
function takeBorderNone(span: HTMLElement): boolean {
  const style = span.getAttribute('style') ?? '';
  if (!borderNone.test(style)) return false;
  const isAll = style.replace(borderNone, '').trim() === '';
  if (isAll && isPlain(span)) remove(span, true);
  else domHelper.removeStyle(span, 'border');
  return true;
}

function mergeNext(span: HTMLElement, command: string): void {
  for (let next = span.nextSibling; next && isSpan(next); next = span.nextSibling) {
    if (domHelper.isBookmarkNode(next)) {
      if (command !== 'fontborder' || !isPlain(span)) return;
      span.append(next);
      continue;
    }
    const isSame = next.getAttribute('style') === span.getAttribute('style');
    if (!isSame || !isPlain(span) || !isPlain(next)) return;
    span.append(...next.childNodes);
    next.remove();
  }
}

/** A span that is all that its parent holds is merged with it. */
function mergeWithParent(span: HTMLElement): void {
  let inner = span;
  for (let parent = inner.parentElement; parent && isSpan(parent); parent = inner.parentElement) {
    const hasOthers = [...parent.childNodes].some(
      (node) => node !== inner && !domHelper.isBookmarkNode(node) && !domHelper.isBr(node),
    );
    if (hasOthers || !isPlain(inner) || !isPlain(parent)) return;
    parent.style.cssText = `${parent.style.cssText};${inner.style.cssText}`;
    remove(inner, true);
    inner = parent;
  }
}

/** A larger or smaller text would otherwise stand out of the background of the text around it. */
function inheritBackground(span: HTMLElement): void {
  if (span.style.backgroundColor || !isPlain(span)) return;
  const parent = domHelper.findParent(
    span,
    (element) => isSpan(element) && element.style.backgroundColor,
  );
  if (parent && !domHelper.isBody(parent))
    span.style.backgroundColor = parent.style.backgroundColor;
}

const isSpan = (node: Node): node is HTMLElement => node.nodeName === 'SPAN';

const isPlain = (element: Element) => [...element.attributes].every(({ name }) => name === 'style');
