import { parseMailHtml } from './inertHtmlDocument.ts';

const resourceAttributes = ['src', 'srcset', 'background', 'poster', 'href', 'xlink:href'];
const ownResource = /^\s*data:/i;
const cssResource = /(?:url|image-set|src)\(/i;
const ownCssResource = /url\(\s*["']?data:/gi;

/** Leaves only the pictures that the HTML itself contains. Links stay. */
export function removeExternalResources(html: string): string {
  const { root, serialize } = parseMailHtml(html);
  for (const element of root.querySelectorAll('*')) {
    for (const name of resourceAttributes) {
      const isLink = name.endsWith('href') && /^(?:a|area)$/i.test(element.localName);
      const value = element.getAttribute(name);
      if (value !== null && !isLink && !ownResource.test(value)) element.removeAttribute(name);
    }
    if (element.hasAttribute('style') && 'style' in element) {
      const style = element.style as CSSStyleDeclaration;
      for (const property of [...style]) {
        const value = style.getPropertyValue(property).replace(ownCssResource, '');
        if (cssResource.test(value)) style.removeProperty(property);
      }
    }
  }
  return serialize();
}
