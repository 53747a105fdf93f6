import { getComputedStyleOf, setStyle } from './styles.ts';

export interface Point {
  left: number;
  top: number;
}

export interface ViewPort {
  width: number;
  height: number;
  scrollLeft: number;
  scrollTop: number;
  scrollWidth: number;
  scrollHeight: number;
}

/**
 * Where the element is in its container's scrolled content, or in the page. The element may be in a
 * frame of the container's document.
 */
export function getPosition(element: Element, container?: Element | null): Point {
  const targetDocument = container?.ownerDocument ?? document;
  let { left, top } = element.getBoundingClientRect();
  let frame = element.ownerDocument === targetDocument ? null : getFrame(element);
  while (frame) {
    const frameRect = frame.getBoundingClientRect();
    left += frameRect.left + frame.clientLeft;
    top += frameRect.top + frame.clientTop;
    frame = frame.ownerDocument === targetDocument ? null : getFrame(frame);
  }
  if (!container) return { left: left + window.scrollX, top: top + window.scrollY };
  const containerRect = container.getBoundingClientRect();
  return {
    left: left - containerRect.left - container.clientLeft + container.scrollLeft,
    top: top - containerRect.top - container.clientTop + container.scrollTop,
  };
}

/** Where in the page the pointer is, also for an event in one of its frames. */
export function fixEventPosition(evt: MouseEvent): Point {
  const frame = evt.view === window ? null : evt.view?.frameElement;
  if (!frame) return { left: evt.pageX, top: evt.pageY };
  const { left, top } = getPosition(frame);
  return {
    left: left + frame.clientLeft + evt.clientX,
    top: top + frame.clientTop + evt.clientY,
  };
}

export function getViewPort(): ViewPort {
  const { clientWidth, clientHeight, scrollWidth, scrollHeight } = document.documentElement;
  return {
    width: clientWidth,
    height: clientHeight,
    scrollLeft: window.scrollX,
    scrollTop: window.scrollY,
    scrollWidth,
    scrollHeight,
  };
}

/** Without borders and padding. */
export function getWidth(element: HTMLElement): number {
  return (
    element.offsetWidth - getBoxModel(element, 'border', 1) - getBoxModel(element, 'padding', 1)
  );
}

/** Without borders and padding. */
export function getHeight(element: HTMLElement): number {
  return element.offsetHeight - getBoxModel(element, 'border') - getBoxModel(element, 'padding');
}

export function setHeight(element: HTMLElement, pixels: number): void {
  setStyle(element, 'height', pixels);
}

export function getOuterWidth(element: HTMLElement): number {
  return element.offsetWidth;
}

export function getOuterHeight(element: HTMLElement): number {
  return element.offsetHeight;
}

/** The pixels of both sides together: left and right if `isHorizontal`, else top and bottom. */
export function getBoxModel(
  element: Element,
  part: 'border' | 'padding',
  isHorizontal?: boolean | 0 | 1,
): number {
  const style = getComputedStyleOf(element);
  const sides = isHorizontal ? ['left', 'right'] : ['top', 'bottom'];
  return sides
    .map((side) => (part === 'border' ? `border-${side}-width` : `padding-${side}`))
    .reduce((sum, property) => sum + (Number.parseFloat(style.getPropertyValue(property)) || 0), 0);
}

/** Scrolls only the container, and only as far as needed. */
export function scrollIntoView(element: Element, container: Element): void {
  const { top } = getPosition(element, container);
  const bottom = top + element.getBoundingClientRect().height;
  if (top < container.scrollTop) container.scrollTop = top;
  else if (bottom > container.scrollTop + container.clientHeight) {
    container.scrollTop = bottom - container.clientHeight;
  }
}

function getFrame(element: Element): Element | null {
  return element.ownerDocument.defaultView?.frameElement ?? null;
}
