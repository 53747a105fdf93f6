import { plainTextLanguageSampler } from '../../mailText/index.ts';
import { parseInertHtml } from './inertHtmlDocument.ts';
import { isElement, isText } from './nodeTypes.ts';
import { isCode } from './textNodes.ts';

const separatingTags = new Set(['div', 'p', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6']);

/** Cuts a mail's HTML down to a text sample for language detection, without quoted mails. */
export function htmlLanguageSampler(html: string): string {
  const { body } = parseInertHtml(html);
  // Unlike an element's own properties, a walker can't be misled by the fields of a form.
  const walker = body.ownerDocument.createTreeWalker(
    body,
    NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT,
    (node) =>
      isElement(node) && node.localName === 'blockquote'
        ? NodeFilter.FILTER_REJECT
        : NodeFilter.FILTER_ACCEPT,
  );
  let text = '';
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    if (isText(node) && !isCode(node)) text += node.data;
    if (isElement(node) && separatingTags.has(node.localName)) text += ' ';
  }
  return plainTextLanguageSampler(text.trim());
}
