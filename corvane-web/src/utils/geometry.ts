/** An element's rectangle in the viewport around the frame that holds it. */
export function getElementBoundingRectInIframe({
  srcElement,
  iframeElement,
}: {
  srcElement: Element;
  iframeElement?: Element | null;
}) {
  const { top, left, width, height } = srcElement.getBoundingClientRect();
  const frame = iframeElement?.getBoundingClientRect() ?? { top: 0, left: 0 };
  return { top: top + frame.top, left: left + frame.left, width, height };
}

export function hasIntersectionWithViewPort(element: Element): boolean {
  const { top, bottom, left, right } = element.getBoundingClientRect();
  const { innerHeight, innerWidth } = element.ownerDocument.defaultView ?? window;
  return top < innerHeight && bottom > 0 && left < innerWidth && right > 0;
}
