import type { DOMPurify } from 'dompurify';
import type { SanitizerProfile } from './profiles.ts';

/**
 * Elements that every profile keeps, and that only structure and format text. Whatever they contain,
 * nothing but their attributes can do harm.
 */
const plainTags =
  'a abbr address article b bdo big blockquote br caption center cite code col colgroup dd del dfn div dl dt em figcaption figure font footer h1 h2 h3 h4 h5 h6 header hr i img ins kbd li main mark nav ol p pre q s samp section small span strike strong sub sup table tbody td tfoot th thead tr tt u ul var'.split(
    ' ',
  );

/** Word's mark for the end of a paragraph, in each paragraph of a mail from Outlook. */
const wordMark = 'o\\:p';

/** The attribute turns an element into another one. */
const otherElements = `:not(${plainTags.join()}, ${wordMark}), [is]`;

/** Longer values are embedded pictures, for example, and hardly occur twice. */
const maxKnownLength = 200;

/**
 * Sanitises what an inert element contains, if all of that is plain: then only the attributes have to
 * be checked, and equal ones only once. That takes a fraction of the time for a long text or a table.
 * Returns false, and changes nothing, if the full sanitiser is needed.
 */
export function sanitizePlainContent(
  root: Element,
  purifier: DOMPurify,
  { forbiddenTags, isAllowedImageSrc }: SanitizerProfile,
): boolean {
  if (forbiddenTags || root.querySelector(otherElements)) return false;
  for (const mark of root.querySelectorAll(wordMark)) mark.replaceWith(...mark.childNodes);

  const known = new Map<string, boolean>();
  const checkValue = (tag: string, name: string, value: string) =>
    purifier.isValidAttribute(tag, name, value) ||
    ((name === 'background' || (name === 'src' && tag === 'img')) &&
      isAllowedImageSrc?.(value) === true &&
      // No text may end the element that it stands in.
      purifier.isValidAttribute(tag, 'title', value));
  function isAllowed(tag: string, name: string, value: string): boolean {
    if (value.length > maxKnownLength) return checkValue(tag, name, value);
    const key = `${tag} ${name} ${value}`;
    let result = known.get(key);
    if (result === undefined) {
      result = checkValue(tag, name, value);
      known.set(key, result);
    }
    return result;
  }

  for (const element of root.querySelectorAll('*')) {
    if (!element.hasAttributes()) continue;
    const tag = element.localName;
    for (const name of element.getAttributeNames()) {
      const value = element.getAttribute(name) ?? '';
      const trimmed = name === 'value' ? value : value.trim();
      if (!isAllowed(tag, name, trimmed)) element.removeAttribute(name);
      else if (trimmed !== value) element.setAttribute(name, trimmed);
    }
  }
  const notElementOrText = ~(NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT);
  const others = document.createNodeIterator(root, notElementOrText);
  for (let node = others.nextNode(); node; node = others.nextNode()) (node as ChildNode).remove();
  return true;
}
