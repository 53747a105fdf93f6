/*
 * Replaces each caption by a div before or after its table, and moves the caption's child nodes
 * and remaining inline style into it. The tables are changed in place.
 */
import type { HtmlPreprocessor } from './htmlPreprocessor.ts';

/** Makes a line beside its table of each caption, because the content model has no place for it. */
export function keepTableCaptions(root: ParentNode): void {
  for (const caption of root.querySelectorAll<HTMLElement>('table > caption')) {
    const table = caption.parentElement as HTMLTableElement;
    const { style } = caption;
    // Read before caption-side is removed below, because the side decides where the line goes.
    const isBelow = style.captionSide === 'bottom' || caption.getAttribute('align') === 'bottom';
    style.removeProperty('caption-side');
    style.removeProperty('display');
    if ([table.width, table.style.width].includes('100%')) style.textAlign ||= 'center';
    const line = caption.ownerDocument.createElement('div');
    if (style.length > 0) line.setAttribute('style', style.cssText);
    line.append(...caption.childNodes);
    caption.remove();
    // An empty caption disappears without leaving a blank line.
    if (line.hasChildNodes()) table[isBelow ? 'after' : 'before'](line);
  }
}

export const tableCaptionPreprocessor: HtmlPreprocessor = {
  preprocess: (doc) => keepTableCaptions(doc.body),
};
