import { parseInertHtml, serializeMailDocument } from './inertHtmlDocument.ts';
import { isCode, textNodesBelow } from './textNodes.ts';

export interface TextResolution {
  resolvedTexts: string[];
  /** The mail's HTML with one new text for each resolved one; other lists change nothing. */
  applyTexts: (texts: readonly string[]) => string;
}

/** Takes the visible texts out of a mail's HTML, so that they can be changed and put back. */
export function htmlTextResolver(html: string): TextResolution {
  const mail = parseInertHtml(html);
  const nodes = queryTextNodes(mail.body);
  return {
    resolvedTexts: nodes.map(({ data }) => data),
    applyTexts(texts) {
      if (texts.length !== nodes.length) return html;
      nodes.forEach((node, index) => {
        node.data = texts[index] ?? '';
      });
      return serializeMailDocument(mail);
    },
  };
}

/** The text nodes of a mail body that hold visible text, white space included. */
export function queryTextNodes(body: Element): Text[] {
  return textNodesBelow(body).filter((node) => node.data !== '' && !isCode(node));
}
