import { htmlWhiteSpace, trimCharacters } from './htmlWhiteSpace.ts';
import { parseSourceSetCandidates } from './sourceSet.ts';
import {
  isUrlAttributeForElement,
  singleUrlAttributeElements,
  sourceSetAttributeElements,
  type UrlAttributeTable,
  urlListAttributeElements,
} from './urlAttributes.ts';

/** An attribute of an element as the document holds it. */
export interface HtmlAttributeInput {
  /** Local name of the element, lower case. */
  elementName: string;
  attributeName: string;
  /** The value with its character references decoded. */
  decodedValue: string;
}

/** Whether a URL names another part of the same mail by its content id. */
export function isCidUrl(url: string): boolean {
  return /^cid:/i.test(url);
}

/** The `cid:` URLs that an attribute holds, in order. */
export function cidUrlsFromHtmlAttribute(attribute: HtmlAttributeInput): string[] {
  return urlsOf(attribute).filter(isCidUrl);
}

/** An attribute's value without its `cid:` URLs; absent when the attribute is to be removed. */
export function htmlAttributeValueWithoutCidUrls(
  attribute: HtmlAttributeInput,
  shouldRemove: (url: string) => boolean = () => true,
): string | undefined {
  const isRemoved = (url: string) => isCidUrl(url) && shouldRemove(url);
  const { decodedValue } = attribute;
  if (!urlsOf(attribute).some(isRemoved)) return decodedValue;

  if (isIn(sourceSetAttributeElements, attribute)) {
    const kept = parseSourceSetCandidates(decodedValue).filter(({ url }) => !isRemoved(url));
    return kept.map(({ text }) => text).join(', ') || undefined;
  }
  if (isIn(urlListAttributeElements, attribute)) {
    return (
      splitAtWhiteSpace(decodedValue)
        .filter((url) => !isRemoved(url))
        .join(' ') || undefined
    );
  }
  return undefined;
}

function urlsOf(attribute: HtmlAttributeInput): string[] {
  const { decodedValue } = attribute;
  if (isIn(sourceSetAttributeElements, attribute)) {
    return parseSourceSetCandidates(decodedValue).map(({ url }) => url);
  }
  if (isIn(urlListAttributeElements, attribute)) return splitAtWhiteSpace(decodedValue);
  if (isIn(singleUrlAttributeElements, attribute)) {
    return [trimCharacters(decodedValue, htmlWhiteSpace)];
  }
  return [];
}

const isIn = (table: UrlAttributeTable, { elementName, attributeName }: HtmlAttributeInput) =>
  isUrlAttributeForElement(table, elementName, attributeName);

const splitAtWhiteSpace = (value: string) =>
  value.split(/[\t\n\f\r ]+/).filter((url) => url !== '');
