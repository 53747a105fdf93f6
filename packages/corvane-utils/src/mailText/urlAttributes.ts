/** For each attribute name, the elements on which that attribute holds URLs; all in lower case. */
export type UrlAttributeTable = ReadonlyMap<string, ReadonlySet<string>>;

/** Attributes with a comma-separated list of images, each a URL with descriptors. */
export const sourceSetAttributeElements: UrlAttributeTable = table({
  srcset: 'img source',
  imagesrcset: 'link',
});

/** Attributes with URLs separated by white space. */
export const urlListAttributeElements: UrlAttributeTable = table({ ping: 'a area' });

/** Attributes that hold one URL. */
export const singleUrlAttributeElements: UrlAttributeTable = table({
  src: 'img input audio video source track embed iframe frame script',
  href: 'a area link base image use feimage',
  poster: 'video',
  background: 'body table thead tbody tfoot tr td th',
  data: 'object',
  action: 'form',
  formaction: 'button input',
  longdesc: 'img iframe frame',
  lowsrc: 'img',
  dynsrc: 'img',
  cite: 'blockquote q ins del',
});

function table(elementsByAttribute: Record<string, string>): UrlAttributeTable {
  return new Map(
    Object.entries(elementsByAttribute).map(([attribute, elements]) => [
      attribute,
      new Set(elements.split(' ')),
    ]),
  );
}

/** Whether a table knows the attribute of this element as one that holds URLs. */
export function isUrlAttributeForElement(
  urlAttributes: UrlAttributeTable,
  elementName: string,
  attributeName: string,
): boolean {
  return urlAttributes.get(attributeName)?.has(elementName) ?? false;
}
