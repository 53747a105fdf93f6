import { bodySpecialClassNames } from 'corvane-core-sdk';
import { parseInertHtml } from 'corvane-utils/dom';

const { signature: signatureClass, quote: quoteClass } = bodySpecialClassNames;

const readWords = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{N}]+/gu) ?? [];

function readTexts(element: Element): string {
  const walker = element.ownerDocument.createTreeWalker(element, NodeFilter.SHOW_TEXT);
  const texts: string[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode.textContent ?? '');
  return texts.join(' ');
}

const isBlank = (node: Node | null | undefined) =>
  !node || readWords(node.textContent ?? '').length === 0;

/** The lines as the user sees them. */
const readLines = (node: Node): string[] =>
  // biome-ignore lint/performance/useDomNodeTextContent: text content has no lines
  ('innerText' in node ? String(node.innerText) : (node.textContent ?? '')).split('\n');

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

  const nodes = [...root.childNodes];
  const written = quote
    ? nodes.slice(
        0,
        nodes.findIndex((node) => node.contains(quote)),
      )
    : nodes;
  const lastWords = written
    .flatMap(readLines)
    .map(readWords)
    .findLast((words) => words.length > 0);
  const signatureWords = new Set(readWords(readTexts(signature)));
  if (lastWords?.every((word) => signatureWords.has(word))) return undefined;

  const above = signature.previousElementSibling?.outerHTML ?? '';
  // Only a quoted mail follows a signature, and there is an empty line above that already.
  const below = signature.nextElementSibling?.outerHTML;
  if (below === undefined) return above + signature.outerHTML;
  return (isBlank(written.at(-1)) ? '' : above) + signature.outerHTML + below;
}
