import {
  editorProfile,
  type SanitizerProfile,
  sanitizeHtmlToDocument,
  sanitizeNodes,
} from 'corvane-html-sanitizer';
import { convertPlainTextToHtml, isTooComplexToRender } from 'corvane-utils';
import { htmlToFallbackText, parseInertHtml, removeExternalResources } from 'corvane-utils/dom';
import { inlineStyleTags, isScriptProtocolHref } from 'editor-content/sanitize';
import { doctype } from 'mail-html-renderer/document';
import { resolveEditorAttachmentUrl } from '../attachment/resolveEditorAttachmentUrl.ts';
import type { QuotedMailOptions } from '../mail/compose/body/htmlParser.ts';
import { findHiddenContent, type HiddenContent } from './findHiddenContent.ts';

const usualReadingWidth = 800;
/** Narrower, a mail shows its form for phones, which isn't what to pass on. */
const leastReadingWidth = 660;
const policy = "default-src 'none'; style-src 'unsafe-inline'";

/** Tables that Outlook needs to place columns side by side. They contain no text of their own. */
const outlookLayout =
  /^\[if (?!!)[^\]]*mso[^\]]*\]>(?:\s*<\/?(?:table|tbody|tr|td)(?:\s+(?!on)[\w:-]+="[^"<>]*")*\s*>)+\s*<!\[endif\]$/i;
const layoutMark = 'data-outlook-layout';

/** The same style rules and links as in the reading pane. On the desktop, attachments have a scheme. */
const quotedProfile: SanitizerProfile = {
  ...editorProfile,
  styleElements: true,
  isAllowedImageSrc: (src) => !isScriptProtocolHref(src),
};

/**
 * The body of a mail as the reading pane shows it, to be quoted in another mail. What its author
 * hides is left out, nothing in it can run, and its style sheets have become inline styles.
 */
export function parseQuotedMail(
  html: string,
  serviceUrl: string,
  { keepInvisibleText, keepLook, keepAnyLink, blocksRemoteContent }: QuotedMailOptions = {},
): Document {
  // The reading pane shows such a mail as text, too.
  if (isTooComplexToRender(html)) {
    return parseInertHtml(convertPlainTextToHtml(htmlToFallbackText(html)));
  }
  const profile = { ...quotedProfile, unknownSchemes: keepAnyLink };
  const mail = cleanMail(parseInertHtml(html), profile);
  if (keepLook) {
    nameOrigin(mail.body, serviceUrl);
    return mail;
  }
  const frame = openFrame();
  try {
    const hidden = findHiddenContent(mail, frame);
    const matchesMedia = (query: string) => frame.contentWindow?.matchMedia(query).matches ?? false;
    const resolveValue = (element: HTMLElement, property: string) => {
      const copy = hidden.copies.get(element);
      return (copy && frame.contentWindow?.getComputedStyle(copy).getPropertyValue(property)) ?? '';
    };
    inlineStyleTags(mail, { keepResourceUrls: true, keepBody: true, matchesMedia, resolveValue });
    removeHiddenContent(keepInvisibleText ? { ...hidden, texts: new Map() } : hidden);
  } finally {
    frame.remove();
  }
  const { body } = mail;
  wrapStyledBody(body);
  nameOrigin(body, serviceUrl);
  if (blocksRemoteContent) body.innerHTML = removeExternalResources(body.innerHTML);
  mail.head.replaceChildren();
  return mail;
}

/**
 * Only the service's own reading pane finds pictures by their path alone. Attachments keep theirs, by
 * which the service knows them.
 */
function nameOrigin(body: HTMLElement, serviceUrl: string): void {
  const { origin } = new URL(serviceUrl);
  for (const image of body.querySelectorAll('img[src^="/"]:not([src^="//"])')) {
    const source = image.getAttribute('src') ?? '';
    const url = resolveEditorAttachmentUrl(source, origin) ? null : URL.parse(source, origin);
    if (url) image.setAttribute('src', url.href);
  }
}

/** The body's content is cleaned apart from the rest, which takes a fraction of the time if it is plain. */
function cleanMail(source: Document, profile: SanitizerProfile): Document {
  const layouts = markOutlookLayouts(source);
  const content = [...source.body.childNodes];
  source.body.replaceChildren();
  const mail = sanitizeHtmlToDocument(source.documentElement, profile);
  mail.head.replaceChildren(...mail.head.querySelectorAll('style'));
  mail.body.append(...sanitizeNodes(content, profile));
  for (const mark of mail.body.querySelectorAll(`[${layoutMark}]`)) {
    mark.replaceWith(mail.createComment(layouts[Number(mark.getAttribute(layoutMark))] ?? ''));
  }
  return mail;
}

/** A window as wide as the reading pane is, in which nothing loads or runs. */
function openFrame(): HTMLIFrameElement {
  const readingPane = document.querySelector('[data-mail-body="html"]');
  const width = Math.max(readingPane?.clientWidth || usualReadingWidth, leastReadingWidth);
  const frame = document.createElement('iframe');
  frame.sandbox.value = 'allow-same-origin';
  frame.inert = true;
  frame.style.cssText = `position: fixed; left: -9999px; width: ${width}px; border: 0; color-scheme: light`;
  document.body.append(frame);
  const { contentDocument: target } = frame;
  target?.open();
  target?.write(`${doctype}<meta http-equiv="Content-Security-Policy" content="${policy}">`);
  target?.close();
  return frame;
}

function removeHiddenContent({ nodes, texts, animated, unlit }: HiddenContent): void {
  for (const { style } of unlit) style.setProperty('color', '#000000', 'important');
  for (const { element, opacity, visibility } of animated) {
    Object.assign(element.style, { opacity, visibility });
  }
  for (const node of nodes) node.remove();
  // Its line keeps its height.
  for (const [text, seen] of texts) text.data = seen || '\u00a0';
}

/** The sanitiser removes comments, so an element takes the place of those that stay. */
function markOutlookLayouts(mail: Document): string[] {
  const comments = mail.createNodeIterator(mail.body, NodeFilter.SHOW_COMMENT);
  const layouts: string[] = [];
  for (let node = comments.nextNode(); node; node = comments.nextNode()) {
    const { data } = node as Comment;
    if (!outlookLayout.test(data)) continue;
    const mark = mail.createElement('span');
    mark.setAttribute(layoutMark, String(layouts.length));
    layouts.push(data);
    (node as Comment).replaceWith(mark);
  }
  return layouts;
}

/** What belongs to a page rather than to the text on it. */
const pageProperties = [
  ...['height', 'min-height', 'max-height', 'overflow', 'overflow-x', 'overflow-y'],
  ...['position', 'top', 'right', 'bottom', 'left', 'float'],
];

/** The quoted mail has no body element of its own: a `div` carries its colours, background and font. */
function wrapStyledBody(body: HTMLElement): void {
  const { style } = body;
  const setDefault = (property: string, value: string | null) => {
    if (value && !style.getPropertyValue(property)) style.setProperty(property, value);
  };
  const background = body.getAttribute('background');
  setDefault('background-color', body.getAttribute('bgcolor'));
  setDefault('background-image', background && `url(${JSON.stringify(background)})`);
  setDefault('color', body.getAttribute('text'));
  const linkColor = body.getAttribute('link');
  if (linkColor) {
    for (const link of body.querySelectorAll<HTMLElement>('a[href]')) {
      if (!link.style.color) link.style.color = linkColor;
    }
  }
  for (const property of pageProperties) style.removeProperty(property);
  const direction = body.dir || body.ownerDocument.documentElement.dir;
  if (!style.cssText && !direction) return;
  const wrapper = body.ownerDocument.createElement('div');
  wrapper.style.cssText = style.cssText;
  if (direction) wrapper.dir = direction;
  wrapper.append(...body.childNodes);
  body.append(wrapper);
}
