/** Parses HTML into a document of its own, in which nothing loads and no script runs. */
export function parseInertHtml(html: string): Document {
  return new DOMParser().parseFromString(html, 'text/html');
}

/** A document as the text of a mail body: what its head holds, then what its body holds. */
export function document2HtmlMailBody({ head, body }: Document): string {
  return head.innerHTML + body.innerHTML;
}
