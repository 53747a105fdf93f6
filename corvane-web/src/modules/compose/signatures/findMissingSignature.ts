import { bodySpecialClassNames } from 'corvane-core-sdk';
import { parseInertHtml } from 'corvane-utils/dom';

const { signature: signatureClass, quote: quoteClass } = bodySpecialClassNames;

/** A name can be followed by a position, or by a postscript. */
const closingLines = 4;

const readWords = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];

function readTexts(element: Element): string {
  const walker = element.ownerDocument.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  const texts: string[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode.textContent ?? '');
  return texts.join(' ');
}

/** What the user has written, also while it is out of view, line by line. */
function readLines(root: HTMLElement, quote: Element | null): string[] {
  const range = root.ownerDocument.createRange();
  range.selectNodeContents(root);
  if (quote) range.setEndBefore(quote);
  const written = range.cloneContents();
  for (const lineBreak of written.querySelectorAll('br')) lineBreak.replaceWith('\n');
  for (const block of written.querySelectorAll('div, p, li, td, h1, h2, h3, h4, h5, h6, pre')) {
    block.prepend('\n');
    block.append('\n');
  }
  return (written.textContent ?? '').split('\n');
}

/**
 * Returns the signature of `signedBody` with its empty line, for the place below what the user has
 * written. Undefined for a user who has signed, or has begun to.
 */
export function findMissingSignature(root: HTMLElement, signedBody: string): string | undefined {
  const quote = root.querySelector(`.${quoteClass}`);
  const isOwn = (element: Element) => !quote?.contains(element);
  if ([...root.querySelectorAll(`.${signatureClass}`)].some(isOwn)) return undefined;
  const signature = parseInertHtml(signedBody).body.querySelector(`.${signatureClass}`);
  if (!signature) return undefined;

  const signatureWords = readWords(readTexts(signature));
  const isOfSignature = (word: string) => signatureWords.some((each) => each.startsWith(word));
  const hasSigned = readLines(root, quote)
    .map(readWords)
    .filter((words) => words.length > 0)
    .slice(-closingLines)
    .some((words) => words.every(isOfSignature));
  if (hasSigned) return undefined;

  const above = signature.previousElementSibling?.outerHTML ?? '';
  // Only a quoted mail follows a signature, and there is an empty line above that already.
  const below = signature.nextElementSibling?.outerHTML;
  if (below === undefined) return above + signature.outerHTML;
  const last = quote ? quote.previousSibling : root.lastChild;
  const isBlank = readWords(last?.textContent ?? '').length === 0;
  return (isBlank ? '' : above) + signature.outerHTML + below;
}
