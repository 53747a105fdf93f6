/** The frame of the parent window that holds an element. */
export function getAssociatedIframe(element: Element): HTMLIFrameElement | undefined {
  try {
    const frame = element.ownerDocument.defaultView?.frameElement;
    return frame instanceof HTMLIFrameElement ? frame : undefined;
  } catch (error) {
    console.error('getAssociatedIframe error:', error);
    return undefined;
  }
}
