import type { HtmlPreprocessor } from './htmlPreprocessor.ts';

const xlinkNamespace = 'http://www.w3.org/1999/xlink';

/** Whether the URL's scheme, read as a browser reads it, ends in "script". */
export function isScriptProtocolHref(href: string): boolean {
  // biome-ignore lint/suspicious/noControlCharactersInRegex: URL parsers skip them
  const url = href.replace(/^[\u0000- ]+|[\t\n\r]/g, '');
  return /^(?:[a-z][a-z\d+.-]*)?script:/i.test(url);
}

/** Removes script links; the elements and their text stay. */
export const dangerousHrefSanitizer: HtmlPreprocessor = {
  preprocess(doc) {
    for (const element of doc.body.querySelectorAll('*')) {
      for (const attribute of [...element.attributes]) {
        const isLink =
          ['href', 'xlink:href'].includes(attribute.name.toLowerCase()) ||
          (attribute.namespaceURI === xlinkNamespace && attribute.localName === 'href');
        if (isLink && isScriptProtocolHref(attribute.value)) element.removeAttributeNode(attribute);
      }
    }
  },
};
