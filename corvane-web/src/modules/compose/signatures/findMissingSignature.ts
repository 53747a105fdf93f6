import { bodySpecialClassNames, htmlToPlain } from 'corvane-core-sdk';
import { htmlParser } from 'corvane-core-sdk/dom';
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

function hasSigned(lines: string[], signature: string): boolean {
  const signatureWords = readWords(signature);
  const isOfSignature = (word: string) => signatureWords.some((each) => each.startsWith(word));
  return lines
    .map(readWords)
    .filter((words) => words.length > 0)
    .slice(-closingLines)
    .some((words) => words.every(isOfSignature));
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

  if (hasSigned(readLines(root, quote), readTexts(signature))) return undefined;

  const above = signature.previousElementSibling?.outerHTML ?? '';
  // Only a quoted mail follows a signature, and there is an empty line above that already.
  const below = signature.nextElementSibling?.outerHTML;
  if (below === undefined) return above + signature.outerHTML;
  const last = quote ? quote.previousSibling : root.lastChild;
  const isBlank = readWords(last?.textContent ?? '').length === 0;
  return (isBlank ? '' : above) + signature.outerHTML + below;
}

/** The same for the HTML source, with the place for the signature. */
export function findMissingInSource(
  source: string,
  signedBody: string,
): { text: string; offset: number } | undefined {
  const text = findMissingSignature(parseInertHtml(source).body, signedBody);
  const quote = source.search(new RegExp(`<\\w+ [^<>]*class="[^"]*${quoteClass}`));
  return text === undefined ? undefined : { text, offset: quote < 0 ? source.length : quote };
}

/** Returns where the text has `end` as its end, however the white space differs. */
function findEnd(text: string, end: string): number | undefined {
  const letters = [...end.replace(/\s/g, '')];
  let offset = text.length;
  while (letters.length > 0) {
    offset = text.slice(0, offset).trimEnd().length;
    const letter = letters.pop() ?? '';
    if (!text.endsWith(letter, offset)) return undefined;
    offset -= letter.length;
  }
  return offset;
}

/** The same for a mail that is plain text by now, with the place for the signature. */
export function findMissingPlainSignature(
  text: string,
  signedBody: string,
): { text: string; offset: number } | undefined {
  const { body } = parseInertHtml(signedBody);
  const signature = body.querySelector(`.${signatureClass}`);
  const quote = body.querySelector(`.${quoteClass}`);
  // A quote that the user has edited can't be told from their own words.
  const offset = quote ? findEnd(text, htmlToPlain(quote.outerHTML, htmlParser)) : text.length;
  if (!signature || offset === undefined) return undefined;
  const signatureText = htmlToPlain(signature.innerHTML, htmlParser).trim();
  if (hasSigned(text.slice(0, offset).split('\n'), signatureText)) return undefined;
  return { text: quote ? `${signatureText}\n\n` : `\n\n${signatureText}`, offset };
}
