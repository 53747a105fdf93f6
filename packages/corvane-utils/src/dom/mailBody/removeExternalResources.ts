/*
 * Parses a mail's HTML, drops attributes and inline style declarations that refer to something
 * outside the mail, and serializes the rest. Attributes are judged by name first and by value
 * second; the `style` attribute is exempt from that and judged property by property.
 */
import { parseMailHtml } from './inertHtmlDocument.ts';

const resourceAttribute = /^(?:src|srcset|background|poster|(?:xlink:)?href)$/;
const textAttribute = /^(?:alt|title|class|id|name|value|placeholder|lang|_.*|(?:aria|data)-.*)$/;
const ownResource = /^\s*data:/i;
const cssResource = /(?:url|image-set|src)\(|\\/i;
const ownCssResource = /url\(\s*["']?data:/gi;

/** Whether anything could load what an attribute names. There are too many of them to list. */
function isExternal(element: Element, name: string, value: string): boolean {
  const isLink = name.endsWith('href') && /^(?:a|area)$/i.test(element.localName);
  if (isLink || name === 'style' || textAttribute.test(name)) return false;
  return resourceAttribute.test(name) ? !ownResource.test(value) : /[:\\]|\/\s*\//.test(value);
}

/** Leaves only the pictures that the HTML itself contains. Links stay. */
export function removeExternalResources(html: string): string {
  const { root, serialize } = parseMailHtml(html);
  for (const element of root.querySelectorAll('*')) {
    for (const name of element.getAttributeNames()) {
      const value = element.getAttribute(name) ?? '';
      if (isExternal(element, name, value)) element.removeAttribute(name);
    }
    if (element.hasAttribute('style') && 'style' in element) {
      const style = element.style as CSSStyleDeclaration;
      // The copy is needed because removing a property shortens the live list during the loop.
      for (const property of [...style]) {
        // Embedded data is cut out first: `url(data:x)` leaves `x)` and stays, while `url(data:x),
        // url(a.png)` still matches at its second part and goes.
        const value = style.getPropertyValue(property).replace(ownCssResource, '');
        if (cssResource.test(value)) style.removeProperty(property);
      }
    }
  }
  return serialize();
}
