import { bodySpecialClassNames, editedCopyClassName } from 'corvane-core-sdk';
import { parseInertHtml } from 'corvane-utils/dom';
import { inlineStyleTags } from 'editor-content/sanitize';

/** The quoted mail and the quote levels inside it, but never a block quote that the user made. */
export const QUOTE_SELECTOR = `.${bodySpecialClassNames.quote}, .${bodySpecialClassNames.quote} blockquote`;

const lazyQuoteLength = 100_000;
const quoteStart = new RegExp(`<blockquote\\b[^>]*\\sclass="${bodySpecialClassNames.quote}"`);
const copyStart = new RegExp(`<div\\b[^>]*\\sclass="${editedCopyClassName}"`);
const foldedQuoteStart = new RegExp(
  `<blockquote class="${bodySpecialClassNames.quote}"(?![^>]*\\s_quote=)`,
);

export interface ExtractedQuote {
  remaining: string;
  quote?: string;
  /** The quote was not last, so appending it again would reorder the body. */
  isFollowedByContent?: boolean;
}

function hasContentAfter(element: Element): boolean {
  const { body } = element.ownerDocument;
  const rest = element.ownerDocument.createRange();
  rest.setStartAfter(element);
  rest.setEnd(body, body.childNodes.length);
  const following = rest.cloneContents();
  return (
    /[^\s\u200b]/.test(following.textContent) ||
    following.querySelector('img, table, hr, input') !== null
  );
}

/** Inlined apart from the rest, the earlier mail's selectors can't reach the new text. */
function inlineQuoteStyles(quote: Element): void {
  if (!quote.querySelector('style')) return;
  const isolated = quote.ownerDocument.implementation.createHTMLDocument();
  isolated.body.append(quote);
  inlineStyleTags(isolated, { keepResourceUrls: true });
}

/** Prepares a body whose quote the editor shows at once: a forwarded mail, for example. */
export function isolateQuoteStyles(html: string): string {
  if (!html.includes(bodySpecialClassNames.quote) || !/<style/i.test(html)) return html;
  const { head, body } = parseInertHtml(html);
  const quote = body.querySelector(QUOTE_SELECTOR);
  if (!quote) return html;
  const place = body.ownerDocument.createComment('');
  quote.replaceWith(place);
  inlineQuoteStyles(quote);
  place.replaceWith(quote);
  return head.innerHTML + body.innerHTML;
}

export function extractQuote(html: string): ExtractedQuote {
  if (!html.includes(bodySpecialClassNames.quote)) return { remaining: html };
  const doc = parseInertHtml(html);
  const quote = doc.body.querySelector(QUOTE_SELECTOR);
  // What the user has unfolded stays open: it may hold answers between the lines.
  if (!quote?.hasChildNodes() || quote.hasAttribute('_quote')) return { remaining: html };

  const isFollowedByContent = hasContentAfter(quote);
  quote.remove();
  inlineQuoteStyles(quote);
  const headStyles = [...doc.head.querySelectorAll('style')].map((style) => style.outerHTML);
  return {
    remaining: headStyles.join('') + doc.body.innerHTML,
    quote: quote.outerHTML,
    isFollowedByContent,
  };
}

type Place = [start: number, end: number];

/** Where an element that starts like this begins and ends. Doesn't parse the HTML. */
function findElement(html: string, opening: RegExp, tags: RegExp): Place | undefined {
  const start = html.search(opening);
  if (start < 0) return undefined;
  tags.lastIndex = start;
  let depth = 0;
  for (const tag of html.matchAll(tags)) {
    depth += tag[1] ? -1 : 1;
    if (depth === 0) return [start, tag.index + tag[0].length];
  }
  return undefined;
}

/** Where the block quote of the quoted mail starts and ends. */
const findQuote = (html: string) => findElement(html, quoteStart, /<(\/?)blockquote\b[^>]*>/gi);

/** Where the quoted mail is, or else a mail from elsewhere that is edited as a new one. */
export const findReceivedMail = (html: string) =>
  findQuote(html) ?? findElement(html, copyStart, /<(\/?)div\b[^>]*>/gi);

/** Where a quote starts that the user hasn't unfolded, and that nothing follows. */
function findTrailingQuoteStart(html: string): number | undefined {
  const [start, end] = findQuote(html) ?? [];
  if (start === undefined || html.slice(end).trim()) return undefined;
  return foldedQuoteStart.test(html.slice(start, html.indexOf('>', start) + 1)) ? start : undefined;
}

export interface FoldedBody {
  remaining: string;
  getQuote(): string;
}

/** Splits off a quote that nothing visible follows. A long one is not parsed until it is needed. */
export function foldQuote(html: string): FoldedBody | undefined {
  const start = html.length > lazyQuoteLength ? findTrailingQuoteStart(html) : undefined;
  const text = html.slice(0, start);
  if (start === undefined || text.includes(bodySpecialClassNames.quote)) {
    const { remaining, quote, isFollowedByContent } = extractQuote(html);
    return quote === undefined || isFollowedByContent
      ? undefined
      : { remaining, getQuote: () => quote };
  }

  const source = html.slice(start);
  let isolated: string | undefined;
  const isolateStyles = () => {
    const extracted = /<style/i.test(source) ? extractQuote(source) : undefined;
    return extracted?.quote && !extracted.isFollowedByContent ? extracted.quote : source;
  };
  return {
    remaining: text,
    getQuote() {
      isolated ??= isolateStyles();
      return isolated;
    },
  };
}

/** A block quote's default margins would become inline styles and add up with every reply. */
export function clearQuoteHorizontalMargins(element: HTMLElement): void {
  element.style.marginLeft = '0';
  element.style.marginRight = '0';
}

export function replaceBlockquoteWithDiv(quote: HTMLElement): void {
  const div = quote.ownerDocument.createElement('div');
  div.style.cssText = quote.style.cssText;
  clearQuoteHorizontalMargins(div);
  while (quote.firstChild) div.append(quote.firstChild);
  quote.replaceWith(div);
}

/** What the user has unfolded stays open when the draft is opened again. */
export const markUnfolded = (quote: string) => quote.replace(/^<blockquote/, '$& _quote="1"');

export function prepareQuoteHtmlForRestore(html: string): string {
  const { body } = parseInertHtml(html);
  const root = body.firstElementChild;
  if (!root) return html;
  root.setAttribute('_quote', '1');
  for (const level of root.querySelectorAll<HTMLElement>(QUOTE_SELECTOR))
    replaceBlockquoteWithDiv(level);
  return body.innerHTML;
}
