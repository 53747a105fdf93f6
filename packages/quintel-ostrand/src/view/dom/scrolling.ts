import type { EngineController } from '../../engine/index.ts';
import type { NodePath, Selection } from '../../model/index.ts';
import { findCaretPosition } from './caretLocation.ts';
import { findDOMNodeSafely } from './lookups.ts';

export type ScrollTarget = Window | Element;

export interface ScrollToNodeOptions extends ScrollIntoViewOptions {
  throwIfNodeNotFound?: boolean;
}

/** How much of the neighbouring line stays in sight. */
const MARGIN = 8;

/** The element that scrolls the given one; the page's body when only the page does. */
export function findScrollableContainer(
  element: Element | null | undefined,
  page: Document = document,
): Element | null {
  if (!element) return null;
  for (let node = element.parentNode; node?.parentNode; node = node.parentNode) {
    if (!(node instanceof Element)) continue;
    if (/^(auto|overlay|scroll)$/.test(getComputedStyle(node).overflowY)) return node;
  }
  return page.body;
}

/** Brings a node of the view into sight. Returns its element, or null if the page shows none. */
export async function scrollToNodeByPath(
  path: NodePath,
  controller: EngineController,
  { throwIfNodeNotFound: _, ...options }: ScrollToNodeOptions = {},
): Promise<Element | null> {
  const node = controller.view.getNodeByPath(path);
  const key = node?.isText ? `${node.key}:0` : node?.key;
  if (!node || key === undefined) return null;
  const { virtualizeManager: manager } = controller;
  if (manager?.scrollToUnmountedBlock(node.key)) await manager.workflowByCurrentViewPort();
  const element = findDOMNodeSafely(key);
  element?.scrollIntoView({ block: 'nearest', ...options });
  return element;
}

export async function scrollToNodeByKey(
  key: string,
  controller: EngineController,
  options: ScrollToNodeOptions = {},
): Promise<Element | null> {
  const path = controller.view.getPath(key);
  if (path) return scrollToNodeByPath(path, controller, options);
  if (options.throwIfNodeNotFound) {
    throw `[Ostrand DOM Utils]scrollToNodeByKey: node not found with key ${key}`;
  }
  return null;
}

interface Stretch {
  top: number;
  bottom: number;
}

/** How far to scroll until a caret is in sight. */
export function getScrollDistance(caret: Stretch, view: Stretch): number {
  const [top, bottom] = [caret.top - MARGIN, caret.bottom + MARGIN];
  if (top < view.top) return top - view.top;
  return bottom > view.bottom ? Math.min(bottom - view.bottom, top - view.top) : 0;
}

/** Scrolls until the selection's focus is in sight. */
export function scrollToSelection(
  selection: Selection,
  container: Element | null,
  scrollContainer: ScrollTarget,
  _controller: EngineController,
): void {
  const edge = selection.isHanging ? 'start' : 'end';
  const location = findCaretPosition(selection.focus, edge, container ?? undefined);
  if (!location) return;
  const { clientTop: top, height } = location;
  scrollCaretIntoView({ top, bottom: top + height }, scrollContainer);
}

/** Returns whether it had to scroll. */
export function scrollCaretIntoView(caret: Stretch, scrollContainer: ScrollTarget): boolean {
  const isPage = !(scrollContainer instanceof Element);
  const view = isPage ? { top: 0, bottom: innerHeight } : scrollContainer.getBoundingClientRect();
  const distance = getScrollDistance(caret, view);
  if (distance !== 0) scrollContainer.scrollBy({ top: distance, behavior: 'instant' });
  return distance !== 0;
}
