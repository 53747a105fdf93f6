/**
 * Reads and moves the focus with the platform's own calls; `isFocus` asks the element's own
 * document, so it holds in a frame too.
 */
export function focus(element: HTMLElement | null | undefined): void {
  element?.focus();
}

export function blur(element: HTMLElement | null | undefined): void {
  element?.blur();
}

export function isFocus(element: Element): boolean {
  return element.ownerDocument.activeElement === element;
}

export function isWindowActive(): boolean {
  return document.hasFocus();
}

export function getWin(document: Document): (Window & typeof globalThis) | null {
  return document.defaultView;
}
