/*
 * Turns a table's padding attribute into inline styles on its cells, leaving sides that already
 * have an inline value.
 */
import type { HtmlPreprocessor } from './htmlPreprocessor.ts';

const paddingSides = ['paddingTop', 'paddingRight', 'paddingBottom', 'paddingLeft'] as const;

export function parseLegacyTableCellPaddingToPx(value: string): string | undefined {
  // `0` gives the truthy `0px` and is still written, but `10%` gives undefined, which skips the
  // table.
  const pixels = /^(\d+(?:\.\d+)?)(?:px)?$/i.exec(value.trim())?.[1];
  return pixels && `${Number(pixels)}px`;
}

/** Writes a table's `cellpadding` onto its cells, because the content model has no place for it. */
export const legacyTableCellPaddingPreprocessor: HtmlPreprocessor = {
  preprocess(doc) {
    for (const table of doc.body.querySelectorAll('table')) {
      const padding = parseLegacyTableCellPaddingToPx(table.getAttribute('cellpadding') ?? '');
      if (!padding) continue;
      for (const cell of table.querySelectorAll<HTMLElement>('td, th')) {
        // Cells of nested tables match too, but take their own table's value.
        if (cell.closest('table') !== table) continue;
        for (const side of paddingSides) cell.style[side] ||= padding;
      }
    }
  },
};
