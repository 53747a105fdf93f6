import { convertTextToSegments, mayHoldLinks } from '../../link/index.ts';
import { textNodesBelow } from './textNodes.ts';

/** The elements, by tag name, whose own text may gain links. */
export const ALLOWED_PARENT_TAGS: ReadonlySet<string> = new Set(
  `ADDRESS ARTICLE ASIDE B BDI BDO BIG BLOCKQUOTE BODY CAPTION CENTER CITE CODE DD DEL DETAILS DFN
  DIV DT EM FIGCAPTION FONT FOOTER FORM H1 H2 H3 H4 H5 H6 HEADER I INS KBD LABEL LEGEND LI MAIN MARK
  NAV NOBR O:P P PRE Q S SAMP SECTION SMALL SPAN STRIKE STRONG SUB SUMMARY SUP TD TH TIME TT U VAR`.split(
    /\s+/,
  ),
);

/** The elements below which no text gains links, at any depth. */
export const EXCLUDED_ANCESTOR_TAGS: ReadonlySet<string> = new Set(
  'A BUTTON HEAD IFRAME NOSCRIPT OBJECT SCRIPT SELECT STYLE TEMPLATE TEXTAREA TITLE'.split(' '),
);

const excludedSelector = [...EXCLUDED_ANCESTOR_TAGS, '.__tervix_at_block_'].join();

/** Turns the bare mail and web addresses below an element into links; mentions stay untouched. */
export function convertEmailAndUriToLinks(root: Element): void {
  // Looking at the ancestors of every text would hold up a large mail.
  dealWithMatchNode(keepLinkable(textNodesBelow(root).filter(({ data }) => mayHoldLinks(data))));
}

/** The text nodes below an element that may gain links, in document order. */
export const getAllTextNodes = (root: Element): Text[] => keepLinkable(textNodesBelow(root));

function keepLinkable(textNodes: readonly Text[]): Text[] {
  const known = new Map<Element, boolean>();
  const isOpen = (element: Element | null): boolean => {
    if (!element) return true;
    const response =
      known.get(element) ?? (!element.matches(excludedSelector) && isOpen(element.parentElement));
    known.set(element, response);
    return response;
  };
  return textNodes.filter(
    ({ parentElement }) =>
      parentElement && ALLOWED_PARENT_TAGS.has(parentElement.tagName) && isOpen(parentElement),
  );
}

/** Replaces the text nodes that hold addresses by text and links. */
export function dealWithMatchNode(textNodes: readonly Text[]): void {
  for (const node of textNodes.toReversed()) {
    const segments = convertTextToSegments(node.data);
    if (!node.parentElement || !segments.some(({ type }) => type === 'link')) continue;

    const fragment = node.ownerDocument.createDocumentFragment();
    for (const segment of segments) {
      if (segment.type === 'text') {
        fragment.append(segment.content);
        continue;
      }
      const link = node.ownerDocument.createElement('a');
      link.setAttribute('href', segment.url);
      link.textContent = segment.content;
      fragment.append(link);
    }
    node.replaceWith(fragment);
  }
}
