import { cidUrlsFromHtmlAttribute, htmlAttributeValueWithoutCidUrls } from 'corvane-utils';

/** Holds the `cid:` URL that was an image's `src`. */
export const MAIL_CONTENT_ID_SOURCE_ATTRIBUTE = 'data-mail-cid-src';

/** Takes `cid:` URLs out of an element, since the browser can't load them. */
export function removeContentIdReferences(element: Element): void {
  for (const attributeName of element.getAttributeNames()) {
    const decodedValue = element.getAttribute(attributeName) ?? '';
    const attribute = { elementName: element.localName, attributeName, decodedValue };
    const [contentIdUrl] = /cid:/i.test(decodedValue) ? cidUrlsFromHtmlAttribute(attribute) : [];
    if (contentIdUrl === undefined) continue;

    if (element.localName === 'img' && attributeName === 'src') {
      element.setAttribute(MAIL_CONTENT_ID_SOURCE_ATTRIBUTE, contentIdUrl);
    }
    const rest = htmlAttributeValueWithoutCidUrls(attribute);
    if (rest === undefined) element.removeAttribute(attributeName);
    else element.setAttribute(attributeName, rest);
  }
}
