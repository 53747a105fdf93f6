import type { CaretPosition } from '../../engine/index.ts';
import type { AppearanceRecord } from '../caret/appearances.ts';
import type { PlainRect } from '../dom/geometry.ts';
import { Selector } from '../dom/Selector.ts';
import type { ScrollTarget } from '../dom/scrolling.ts';

export interface Outline extends PlainRect {
  right: number;
  bottom: number;
}

type Painted = Pick<AppearanceRecord, 'appearance'>;

/** Around everything that is painted, in pixels of the page's view, in which a host may zoom it. */
export function getSelectionOutline(
  slots: ReadonlyMap<Element, readonly Painted[]>,
  zoom = 1,
): Outline {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const [slot, items] of slots) {
    const base = slot.getBoundingClientRect();
    const rects = items.flatMap<CaretPosition & { width?: number }>(({ appearance }) => appearance);
    for (const rect of rects) {
      const { width = 0 } = rect;
      left = Math.min(left, base.left + rect.left * zoom);
      top = Math.min(top, base.top + rect.top * zoom);
      right = Math.max(right, base.left + (rect.left + width) * zoom);
      bottom = Math.max(bottom, base.top + (rect.top + rect.height) * zoom);
    }
  }
  return { left, top, right, bottom, width: right - left, height: bottom - top };
}

/** The part of an element that a phone shows, with its keyboard open or the page zoomed in. */
export function adjustWithViewport(rect: PlainRect): Outline {
  const { visualViewport } = window;
  const viewWidth = visualViewport?.width ?? Infinity;
  const viewHeight = visualViewport?.height ?? Infinity;
  const top = Math.max(rect.top, 0);
  const bottom = Math.min(top + Math.min(rect.height, viewHeight), viewHeight);
  const left = Math.max(rect.left, 0);
  const right = Math.min(left + Math.min(rect.width, viewWidth), viewWidth);
  return { top, bottom, left, right, width: right - left, height: bottom - top };
}

/** The part of the document around a node that a plug-in scrolls by itself, such as a wide table. */
export function findClosestScrollable(key: string, content: Element | null): HTMLElement | null {
  const escaped = CSS.escape(key);
  const element = content?.querySelector(
    `[${Selector.key}="${escaped}"], [${Selector.key}^="${escaped}:"]`,
  );
  for (
    let current = element?.parentElement;
    current && current !== content;
    current = current.parentElement
  ) {
    if (current.getAttribute(Selector.pluginScrollable)) return current;
  }
  return null;
}

export interface ScrollerInfo {
  isWindow: boolean;
  /** Where the visible part begins, in pixels of the page's view. */
  scrollerTop: number;
  height: number;
  xOffset: number;
  yOffset: number;
}

export function getScrollableContainerInfo(scroller: ScrollTarget): ScrollerInfo {
  const page = document.scrollingElement;
  if (!(scroller instanceof Element) || scroller === page || scroller === document.body) {
    const height = window.visualViewport?.height ?? innerHeight;
    return { isWindow: true, scrollerTop: 0, height, xOffset: scrollX, yOffset: scrollY };
  }
  const { top, height } = adjustWithViewport(scroller.getBoundingClientRect());
  const { scrollLeft: xOffset, scrollTop: yOffset } = scroller;
  return { isWindow: false, scrollerTop: top, height, xOffset, yOffset };
}
