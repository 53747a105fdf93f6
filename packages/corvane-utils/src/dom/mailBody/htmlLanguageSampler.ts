import { plainTextLanguageSampler } from '../../mailText/index.ts';
import { parseInertHtml } from './inertHtmlDocument.ts';
import { isElement, isText } from './nodeTypes.ts';
import { isCode } from './textNodes.ts';

const separatingTags = new Set(['div', 'p', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6']);

/** Cuts a mail's HTML down to a text sample for language detection, without quoted mails. */
export function htmlLanguageSampler(html: string): string {
  let text = '';
  const addTextOf = (element: Element, isQuoted: boolean) => {
    for (const node of element.childNodes) {
      if (isText(node) && !isQuoted && !isCode(node)) text += node.data;
      if (!isElement(node)) continue;
      if (separatingTags.has(node.localName)) text += ' ';
      addTextOf(node, isQuoted || node.localName === 'blockquote');
    }
  };
  addTextOf(parseInertHtml(html).body, false);
  return plainTextLanguageSampler(text.trim());
}
