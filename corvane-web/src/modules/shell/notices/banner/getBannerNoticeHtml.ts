import type { BannerNotice } from 'corvane-core-sdk';
import { sanitizeHtmlToDocument } from 'corvane-html-sanitizer';
import { escapeHtmlEntities } from 'corvane-utils';

type Placeholder = NonNullable<BannerNotice['messagePlaceholders']>[number];

const inlineTags = new Set(['a', 'span', 'b', 'strong', 'i', 'em', 'u', 's', 'sub', 'sup', 'br']);
const inlineStyle = /^(color|background-color|font-|text-decoration)/;

function toElement({ content, style, link }: Placeholder): string {
  const css = Object.entries(style ?? {})
    .map(([name, value]) => `${name.replace(/[A-Z]/g, '-$&').toLowerCase()}: ${value}`)
    .join('; ');
  const rest = `style="${escapeHtmlEntities(css)}">${escapeHtmlEntities(content)}`;
  return link ? `<a href="${escapeHtmlEntities(link)}" ${rest}</a>` : `<span ${rest}</span>`;
}

/** The notice as HTML that holds nothing but text, inline formatting and web links. */
export function getBannerNoticeHtml({ message, messagePlaceholders }: BannerNotice): string {
  const elements = messagePlaceholders?.map(toElement);
  const html = elements
    ? message.replace(/\{(\d)\}/g, (_, index) => elements[index] ?? '')
    : message;
  const { body } = sanitizeHtmlToDocument(html, {});
  for (const element of body.querySelectorAll<HTMLElement>('*')) {
    if (!inlineTags.has(element.localName)) element.replaceWith(...element.childNodes);
    for (const { name, value } of [...element.attributes]) {
      const isKept = name === 'style' || (name === 'href' && /^https?:\/\//i.test(value));
      if (!isKept) element.removeAttribute(name);
    }
    // The banner shares the application's document, which positioned content could cover.
    for (const property of [...element.style]) {
      if (!inlineStyle.test(property)) element.style.removeProperty(property);
    }
  }
  return body.innerHTML;
}
