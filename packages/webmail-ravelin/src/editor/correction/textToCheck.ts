import { withoutFillChar } from '../dom/domHelper.ts';

declare module '../types.ts' {
  interface EditorConfig {
    /** Matches further elements whose text isn't the user's own, such as a signature. */
    cfg_unchecked_selector?: string;
  }
}

export const typoClass = 'e_spellcheck_typo';

/** Quoted mail, links and what is no prose. */
export const ignoreTag = [
  ...['a', 'blockquote', 'button', 'code', 'kbd', 'pre', 'samp', 'script', 'select', 'style'],
  ...['template', 'textarea', 'title'],
];

const neverChecked = [
  ...ignoreTag,
  '[contenteditable=false]',
  '[data-editing-mark=remove]',
  '.zuv_bookmark',
].join();

/** The texts that the user may have written, in the order of the document. */
export function findTextNodes(root: Node, uncheckedSelector?: string): Text[] {
  const selector = [neverChecked, uncheckedSelector].filter(Boolean).join();
  const walker = (root.ownerDocument ?? document).createTreeWalker(
    root,
    NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT,
    (node) => {
      if (node.nodeType === Node.TEXT_NODE) {
        const isBlank = withoutFillChar(node.nodeValue ?? '').trim() === '';
        return isBlank ? NodeFilter.FILTER_SKIP : NodeFilter.FILTER_ACCEPT;
      }
      return (node as Element).matches(selector)
        ? NodeFilter.FILTER_REJECT
        : NodeFilter.FILTER_SKIP;
    },
  );
  const texts: Text[] = [];
  while (walker.nextNode()) texts.push(walker.currentNode as Text);
  return texts;
}
