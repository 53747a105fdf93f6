import { objectSelector, type WordsBeside } from './findWordsBeside.ts';

const lineSelector = 'p, div, h1, h2, h3, h4, h5, h6';

/** A line in one of these is more than its words. So are a mail's signature and quotes. */
const structureSelector =
  'blockquote, center, dl, fieldset, li, ol, pre, table, tr, td, th, ul, [class*="corvane-"]';

const contentSelector = `br, hr, ${objectSelector}`;

const isContent = (node: Node) =>
  node.nodeType === Node.TEXT_NODE
    ? /[^ \t\r\n\f\u200b]/.test(node.textContent ?? '')
    : (node as Element).matches(contentSelector);

/**
 * What is pasted into a line continues it: its first line joins the words before the caret, and its last
 * line those behind. Where there are none, the line keeps its element, and so its format. Returns the lines
 * that join words; one that is pasted alone joins those on both sides.
 */
export function takeJoiningLines(
  pasted: Element | DocumentFragment,
  { before, behind }: WordsBeside,
): { first?: Node; last?: Node } {
  if (!before && !behind) return {};
  unwrapPastedItem(pasted);
  const [first, last] = [findPastedLine(pasted, 'first'), findPastedLine(pasted, 'last')];
  if (first === last) return { first, last };
  return { first: before ? first : undefined, last: behind ? last : undefined };
}

/**
 * Returns the element of the first or last line, `pasted` itself for words without one, or undefined if
 * something else than a line of text stands at this end.
 */
export function findPastedLine(
  pasted: Element | DocumentFragment,
  end: 'first' | 'last',
): HTMLElement | typeof pasted | undefined {
  const walker = document.createTreeWalker(
    pasted,
    NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT,
    (node) => (isContent(node) ? NodeFilter.FILTER_ACCEPT : NodeFilter.FILTER_SKIP),
  );
  const content = end === 'first' ? walker.firstChild() : walker.lastChild();
  if (!content || /^[BH]R$/.test(content.nodeName)) return undefined;
  const findAround = (selector: string) => {
    const found = content.parentElement?.closest<HTMLElement>(selector);
    return found && found !== pasted && pasted.contains(found) ? found : undefined;
  };
  if (findAround(structureSelector)) return undefined;
  const line = findAround(lineSelector);
  const isPlain = !line?.querySelector(`${lineSelector}, ${structureSelector}, hr`);
  return isPlain ? (line ?? pasted) : undefined;
}

/**
 * Makes a line of a list with one item, if nothing else is pasted. Browsers copy such a list even when only
 * the item's one word was selected.
 */
function unwrapPastedItem(pasted: Element | DocumentFragment): void {
  const [item, ...others] = pasted.querySelectorAll<HTMLElement>('li');
  if (!item || others.length > 0 || item.querySelector(`${structureSelector}, hr`)) return;
  const parts = pasted.querySelectorAll(`${contentSelector}, ${structureSelector}`);
  const isAlone =
    pasted.textContent?.trim() === item.textContent.trim() &&
    [...parts].every((part) => item.contains(part) || part.matches('ol, ul'));
  if (!isAlone) return;
  const line = item.ownerDocument.createElement('div');
  line.style.cssText = item.style.cssText;
  line.append(...item.childNodes);
  pasted.replaceChildren(line);
}
