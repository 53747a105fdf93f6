import { htmlToPlain } from 'corvane-core-sdk';
import { htmlParser } from 'corvane-core-sdk/dom';
import TurndownService from 'turndown';
import type { AiReference } from '../panel/types.ts';

const IMAGE_SIZE_ATTRIBUTES = ['width', 'height'] as const;
const IMAGE_SIZE_STYLE_PROPERTIES = [
  'width',
  'height',
  'min-width',
  'min-height',
  'max-width',
  'max-height',
] as const;

export interface ImageSizeSnapshot {
  attributes: ReadonlyMap<string, string>;
  styles: ReadonlyMap<string, { value: string; priority: string }>;
}

export function takeImageSizeSnapshot(image: HTMLImageElement): ImageSizeSnapshot {
  const attributes = new Map<string, string>();
  for (const name of IMAGE_SIZE_ATTRIBUTES) {
    const value = image.getAttribute(name);
    if (value !== null) attributes.set(name, value);
  }
  const styles = new Map<string, { value: string; priority: string }>();
  for (const name of IMAGE_SIZE_STYLE_PROPERTIES) {
    const value = image.style.getPropertyValue(name);
    if (value) styles.set(name, { value, priority: image.style.getPropertyPriority(name) });
  }
  return { attributes, styles };
}

/** Gives an image exactly the recorded size, whatever size it has. */
export function applyImageSizeSnapshot(
  image: HTMLImageElement,
  { attributes, styles }: ImageSizeSnapshot,
): void {
  for (const name of IMAGE_SIZE_ATTRIBUTES) {
    const value = attributes.get(name);
    if (value === undefined) image.removeAttribute(name);
    else image.setAttribute(name, value);
  }
  for (const name of IMAGE_SIZE_STYLE_PROPERTIES) {
    const style = styles.get(name);
    if (style) image.style.setProperty(name, style.value, style.priority);
    else image.style.removeProperty(name);
  }
}

const parse = (html: string) => new DOMParser().parseFromString(html, 'text/html').body;

/** A link with the text of an element that Markdown can't carry: a mention or a table. */
function createElementLink(element: Element, href: string): HTMLElement {
  const link = document.createElement('a');
  link.href = href;
  link.textContent = htmlToPlain(element.outerHTML, htmlParser).trim();
  if (element.localName !== 'table') return link;
  const line = document.createElement('div');
  line.append(link);
  return line;
}

/** Puts the element back in the place of its link. A table is a paragraph of its own. */
function restoreElement(link: Element, element: Element) {
  const { parentElement } = link;
  const isParagraph = element.localName === 'table' && parentElement?.childNodes.length === 1;
  (isParagraph && parentElement.localName === 'p' ? parentElement : link).replaceWith(
    element.cloneNode(true),
  );
}

/**
 * Replaces the URLs of links and images by short stand-ins, which a language model copies reliably, and
 * mentions and tables by links. `apply` puts them back into what it has written.
 */
export function replaceLinksToCid(html: string): { html: string; apply: (html: string) => string } {
  const body = parse(html);
  const urls = new Map<string, string>();
  const sizes = new Map<string, ImageSizeSnapshot>();
  const elements = new Map<string, Element>();
  const replace = (url: string) => {
    const standIn = `corvane-cid:${urls.size + 1}`;
    urls.set(standIn, url);
    return standIn;
  };
  // The editor puts an inner list beside the item that it belongs to.
  for (const list of body.querySelectorAll(':is(ol, ul) > :is(ol, ul)')) {
    list.previousElementSibling?.append(list);
  }
  for (const element of body.querySelectorAll('table, input[type="button"]')) {
    if (!body.contains(element)) continue;
    const standIn = `corvane-cid:element-${elements.size + 1}`;
    elements.set(standIn, element);
    element.replaceWith(createElementLink(element, standIn));
  }
  for (const link of body.querySelectorAll('a')) {
    const href = link.getAttribute('href');
    if (href && !elements.has(href)) link.setAttribute('href', replace(href));
  }
  for (const image of body.querySelectorAll('img')) {
    const src = image.getAttribute('src');
    if (!src) continue;
    const standIn = replace(src);
    sizes.set(standIn, takeImageSizeSnapshot(image));
    image.setAttribute('src', standIn);
    image.setAttribute('alt', `img-${standIn}`);
  }

  function apply(answer: string): string {
    const written = parse(answer);
    for (const link of written.querySelectorAll('a')) {
      const standIn = link.getAttribute('href') ?? '';
      const element = elements.get(standIn);
      if (element) restoreElement(link, element);
      const href = urls.get(standIn);
      if (href !== undefined) link.setAttribute('href', href);
    }
    for (const image of written.querySelectorAll('img')) {
      const standIn = image.getAttribute('src') ?? '';
      const src = urls.get(standIn);
      const size = sizes.get(standIn);
      if (src !== undefined) image.setAttribute('src', src);
      if (size) applyImageSizeSnapshot(image, size);
    }
    return written.innerHTML;
  }

  return { html: body.innerHTML, apply };
}

function rangeToHtml(range: Range): string {
  const holder = document.createElement('div');
  holder.append(range.cloneContents());
  return holder.innerHTML;
}

/** Prepares a part of the mail for the assistant. */
export function resolveRangeInfo(range: Range): AiReference {
  const { html, apply } = replaceLinksToCid(rangeToHtml(range));
  return { range: range.cloneRange(), content: new TurndownService().turndown(html), apply };
}

/** Whether a reference still marks the text that it was made from. */
export function isIntact({ range, content }: AiReference, root: HTMLElement): boolean {
  return (
    !range.collapsed &&
    root.contains(range.commonAncestorContainer) &&
    resolveRangeInfo(range).content === content
  );
}

/** What replaces a part of a line must not break it. */
export function unwrapOnlyParagraph(html: string): string {
  const [first, ...others] = parse(html).children;
  return first?.localName === 'p' && others.length === 0 ? first.innerHTML : html;
}

export function readMailText({ body = '', html }: { body?: string; html: boolean }): string {
  return html ? htmlToPlain(body, htmlParser).trim() : body;
}
