/**
 * The first element with this tag. An `img` named "body" would take the place of the document's
 * property, and so with all others, such as `createElement`.
 */
export function findElement(parsed: Document, tagName: 'html' | 'body'): HTMLElement | undefined {
  return Document.prototype.getElementsByTagName.call(parsed, tagName)[0] as
    | HTMLElement
    | undefined;
}
