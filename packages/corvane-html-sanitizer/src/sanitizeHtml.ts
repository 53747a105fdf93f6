import { withoutNestedStyles } from 'corvane-utils';
import createDOMPurify, { type Config, type DOMPurify } from 'dompurify';
import { findElement } from './findElement.ts';
import type { SanitizerProfile } from './profiles.ts';
import { sanitizePlainContent } from './sanitizePlainContent.ts';

/** Elements that run or load active content, navigate, or change the page around them. */
const activeTags = [
  'script',
  'iframe',
  'frame',
  'frameset',
  'object',
  'embed',
  'applet',
  'base',
  'meta',
  'link',
  'form',
  'dialog',
];

/** Nested in each other, a few of these in an SVG keep the page busy for minutes. */
const costlySvgTags = ['pattern', 'mask', 'clippath', 'filter', 'marker'];

const activeAttributes = [
  'srcdoc',
  'action',
  'formaction',
  'form',
  'autofocus',
  'popover',
  'popovertarget',
  'commandfor',
];

/** Presentational attributes of HTML mail that DOMPurify does not know. */
const mailAttributes = ['target', 'bordercolor', 'hspace', 'vspace', 'text', 'link', 'vlink'];

let sharedPurifier: DOMPurify | undefined;

function toConfig(profile: SanitizerProfile): Config {
  const svgAndMath = profile.svgAndMath ?? false;
  return {
    USE_PROFILES: { html: true, svg: svgAndMath, svgFilters: svgAndMath, mathMl: svgAndMath },
    WHOLE_DOCUMENT: profile.wholeDocument ?? false,
    // The parser would move a fragment's leading style element into the head, which is dropped.
    FORCE_BODY: !profile.wholeDocument && (profile.styleElements ?? false),
    FORBID_TAGS: [
      ...activeTags,
      ...costlySvgTags,
      ...(profile.styleElements ? [] : ['style']),
      ...(profile.forbiddenTags ?? []),
    ],
    ADD_FORBID_CONTENTS: costlySvgTags,
    FORBID_ATTR: activeAttributes,
    ALLOW_UNKNOWN_PROTOCOLS: profile.unknownSchemes ?? false,
    ADD_ATTR: [...mailAttributes, ...(profile.extraAttributes ?? [])],
    // No page enforces trusted types, and looking up each attribute takes a while.
    TRUSTED_TYPES_POLICY: null,
  };
}

/** Word wraps its style sheets in comment marks, for which DOMPurify would drop the whole sheet. */
function unwrapCommentedStyleSheet(node: Node) {
  if (node.nodeName !== 'STYLE' || !node.textContent?.includes('<!--')) return;
  node.textContent = node.textContent.replace(/<!--|-->/g, ' ');
}

/**
 * A form has its fields as properties of their names. DOMPurify drops one with all its text if a field
 * is named like a property that it needs.
 */
function freeFormProperties(node: Node) {
  if (!(node instanceof HTMLFormElement)) return;
  for (const field of Element.prototype.querySelectorAll.call(node, '[name], [id]')) {
    for (const attribute of ['name', 'id']) {
      const name = field.getAttribute(attribute);
      if (name && name in HTMLFormElement.prototype) field.removeAttribute(attribute);
    }
  }
}

function withPurifier<T>(
  source: string | ParentNode,
  { isAllowedImageSrc, styleElements }: SanitizerProfile,
  run: (purifier: DOMPurify) => T,
): T {
  sharedPurifier ??= createDOMPurify(window);
  const purifier = sharedPurifier;
  const hasForms =
    typeof source === 'string' ? /<form\b/i.test(source) : source.querySelector('form') !== null;
  if (hasForms) purifier.addHook('beforeSanitizeElements', freeFormProperties);
  if (styleElements) purifier.addHook('beforeSanitizeElements', unwrapCommentedStyleSheet);
  if (isAllowedImageSrc) {
    purifier.addHook('uponSanitizeAttribute', (element, attribute) => {
      const { attrName } = attribute;
      const isImage =
        attrName === 'background' || (attrName === 'src' && element.nodeName === 'IMG');
      if (isImage && isAllowedImageSrc(attribute.attrValue)) attribute.forceKeepAttr = true;
    });
  }
  try {
    return run(purifier);
  } finally {
    purifier.removeAllHooks();
  }
}

/** Returns the HTML without anything that could run code or act on the page. */
export function sanitizeHtml(html: string, profile: SanitizerProfile): string {
  return withPurifier(html, profile, (purifier) =>
    purifier.sanitize(withoutNestedStyles(html), toConfig(profile)),
  );
}

/** Sanitises the content of an inert element in place. Returns false if that is not plain enough. */
function sanitizeIfPlain(root: Element, profile: SanitizerProfile): boolean {
  sharedPurifier ??= createDOMPurify(window);
  const purifier = sharedPurifier;
  purifier.setConfig(toConfig(profile));
  try {
    return sanitizePlainContent(root, purifier, profile);
  } finally {
    purifier.clearConfig();
  }
}

/** Like `sanitizeHtml`, but returns inert nodes, which saves parsing a large body again. */
export function sanitizeHtmlToFragment(html: string, profile: SanitizerProfile): DocumentFragment {
  const config = { ...toConfig(profile), RETURN_DOM_FRAGMENT: true } as const;
  const safe = withoutNestedStyles(html);
  const body = findElement(new DOMParser().parseFromString(safe, 'text/html'), 'body');
  if (body && !profile.wholeDocument && sanitizeIfPlain(body, profile)) {
    const content = document.createRange();
    content.selectNodeContents(body);
    const fragment = content.extractContents();
    // The parser drops it.
    const [leadingWhitespace] = /^[\r\n\t ]+/.exec(safe) ?? [];
    if (leadingWhitespace) fragment.prepend(leadingWhitespace);
    return fragment;
  }
  return (
    withPurifier(safe, profile, (purifier) => purifier.sanitize(safe, config)) ??
    document.createDocumentFragment()
  );
}

/** Like `sanitizeHtml`, but returns the inert document, which saves parsing a large body again. */
export function sanitizeHtmlToDocument(
  source: string | HTMLElement,
  profile: SanitizerProfile,
): Document {
  const config = { ...toConfig({ ...profile, wholeDocument: true }), RETURN_DOM: true } as const;
  const safe = typeof source === 'string' ? withoutNestedStyles(source) : source;
  const root = withPurifier(safe, profile, (purifier) => purifier.sanitize(safe, config));
  const ownerDocument = root?.ownerDocument;
  // A frameset takes the place of the body, and is removed.
  if (ownerDocument && !ownerDocument.body) {
    ownerDocument.documentElement.append(ownerDocument.createElement('body'));
  }
  return ownerDocument ?? document.implementation.createHTMLDocument();
}

/** Returns sanitised copies of nodes that an inert document holds. */
export function sanitizeNodes(nodes: readonly Node[], profile: SanitizerProfile): ChildNode[] {
  const holder = document.implementation.createHTMLDocument().createElement('div');
  holder.append(...nodes);
  if (sanitizeIfPlain(holder, profile)) return [...holder.childNodes];
  const config = { ...toConfig({ ...profile, wholeDocument: false }), RETURN_DOM: true } as const;
  const root = withPurifier(holder, profile, (purifier) => purifier.sanitize(holder, config));
  return [...(root?.firstElementChild?.childNodes ?? [])];
}

/** Cleans the content of a fragment that is not attached to a page yet. */
export function sanitizeFragmentInPlace(fragment: DocumentFragment, profile: SanitizerProfile) {
  const holder = fragment.ownerDocument.createElement('div');
  holder.append(fragment);
  const config = { ...toConfig({ ...profile, wholeDocument: false }), IN_PLACE: true } as const;
  withPurifier(holder, profile, (purifier) => purifier.sanitize(holder, config));
  while (holder.firstChild) fragment.append(holder.firstChild);
}
