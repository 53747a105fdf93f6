import { withoutNestedStyles } from '../../mailText/index.ts';

/**
 * A document has some elements as properties of their name, and so has a form its fields: one named
 * "body" or "attributes" hides what code expects there.
 */
const namedElements =
  ':is(img, form, embed, iframe, object, input, button, select, textarea, fieldset, output):is([name], [id])';

function removeHidingNames(elements: Iterable<Element>): void {
  const form = document.createElement('form');
  const { getAttribute, removeAttribute } = Element.prototype;
  for (const element of elements) {
    for (const attribute of ['name', 'id']) {
      const name = getAttribute.call(element, attribute);
      if (name && (name in document || name in form)) removeAttribute.call(element, attribute);
    }
  }
}

/** Parses HTML into a document of its own, in which nothing loads and no script runs. */
export function parseInertHtml(html: string): Document {
  const parsed = new DOMParser().parseFromString(withoutNestedStyles(html), 'text/html');
  removeHidingNames(Document.prototype.querySelectorAll.call(parsed, namedElements));
  return parsed;
}

/** A document as the text of a mail body: what its head holds, then what its body holds. */
export function document2HtmlMailBody({ head, body }: Document): string {
  return head.innerHTML + body.innerHTML;
}

/** Like `document2HtmlMailBody`, but keeps the attributes of `html` and `body` where there are any. */
export function serializeMailDocument(mail: Document): string {
  const hasAttributes = mail.documentElement.hasAttributes() || mail.body.hasAttributes();
  return hasAttributes ? mail.documentElement.outerHTML : document2HtmlMailBody(mail);
}

/** Parses mail HTML for editing, without loading anything or losing the attributes of its `body`. */
export function parseMailHtml(html: string): { root: ParentNode; serialize: () => string } {
  if (/<(?:html|body)\s/i.test(html)) {
    const mail = parseInertHtml(html);
    return { root: mail, serialize: () => serializeMailDocument(mail) };
  }
  const template = document.createElement('template');
  template.innerHTML = withoutNestedStyles(html);
  removeHidingNames(template.content.querySelectorAll(namedElements));
  return { root: template.content, serialize: () => template.innerHTML };
}
