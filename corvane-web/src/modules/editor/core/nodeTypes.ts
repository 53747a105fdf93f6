// The classic editor's nodes belong to a frame, whose classes are not those of the page.

export const isElement = (node: unknown): node is HTMLElement =>
  (node as Node | null)?.nodeType === Node.ELEMENT_NODE;

export const isText = (node: unknown): node is Text =>
  (node as Node | null)?.nodeType === Node.TEXT_NODE;

export const lineSelector = 'div, p, li, td, th, h1, h2, h3, h4, h5, h6';

/** The line or cell that a node is in. */
export const findLine = (node: Node) =>
  (isElement(node) ? node : node.parentElement)?.closest(lineSelector);
