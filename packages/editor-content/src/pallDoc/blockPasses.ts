/*
 * Rewrites the block-level parts of a copied article in place: tables, quotes, dividers, code
 * blocks, headings and vertical spacing. Data from the exchange tree is paired with elements
 * purely by index, so those passes compare the two counts first and ignore the data when they
 * differ. Quotes must be wrapped before the spacing pass, which looks at a block's ancestors to
 * choose its margin. The leaf order defined here also decides where lost blocks are inserted, so a
 * change to the selector shifts both pairings.
 */
import type { HeadingSymbol } from '../lists/numberHeadings.ts';
import type { AslSpacing, AslTable } from './asl.ts';
import * as look from './docStyles.ts';
import { createStyled, forceTextColor, roundToTwoDecimals, setStyles } from './docStyles.ts';

const headingSelector = 'h1, h2, h3, h4, h5, h6';

/** The paragraphs and headings, in the order of the exchange tree's leaves. */
export function collectLeafBlocks(article: HTMLElement): HTMLElement[] {
  // A list item holds its text in a div where other blocks use a paragraph.
  const selector = `p, ${headingSelector}, li > div`;
  // Only innermost matches count: for a div in a list item that holds a paragraph, the paragraph
  // is the leaf and the div is dropped.
  return [...article.querySelectorAll<HTMLElement>(selector)].filter(
    (block) => !block.closest('pre') && !block.querySelector(selector),
  );
}

/**
 * Turns absolute column widths into shares of their sum, so 100 and 300 become 25% and 75%.
 */
export function relativizeColumnWidths(table: HTMLTableElement): void {
  // A width such as "12px" parses to NaN, so that column is left out of the sum and keeps its
  // attribute.
  const columns = [...table.querySelectorAll<HTMLElement>(':scope > colgroup > col')]
    .map((column) => ({ column, width: Number(column.getAttribute('width') ?? '') }))
    .filter(({ width }) => Number.isFinite(width));
  // Without a positive sum there is nothing to divide by, and the columns stay as they are.
  const total = columns.reduce((sum, { width }) => sum + width, 0);
  if (total <= 0) return;
  for (const { column, width } of columns) {
    column.removeAttribute('width');
    column.style.width = `${roundToTwoDecimals((width / total) * 100)}%`;
  }
}

export function normalizeTables(article: HTMLElement, infos: readonly AslTable[]): void {
  const tables = [...article.querySelectorAll('table')];
  tables.forEach((table, index) => {
    // With unequal counts an index could point at another table's info, so all tables then get the
    // default borders and no header rows.
    const info = tables.length === infos.length ? infos[index] : undefined;
    relativizeColumnWidths(table);
    setStyles(table, { width: '100%', 'border-collapse': 'collapse', 'table-layout': 'fixed' });
    // The content model has no columns, so the first row carries their widths.
    const columns = table.querySelectorAll<HTMLElement>(':scope > colgroup > col');
    const firstCells = [...(table.rows[0]?.cells ?? [])];
    // A merged cell makes the first row shorter than the column list, and widths copied by
    // position would land on the wrong cells.
    if (firstCells.length === columns.length) {
      for (const [at, cell] of firstCells.entries())
        setStyles(cell, { width: columns[at]?.style.width });
    }
    for (const row of table.rows) {
      for (const cell of row.cells) {
        setStyles(cell, {
          border: info?.isColumnLayout ? 'none' : `1px solid ${look.TABLE_BORDER_COLOR}`,
          padding: info?.isColumnLayout ? '0 8px' : '4px 8px',
          'vertical-align': cell.style.verticalAlign || 'top',
        });
        // Without info this is true for each row, so no header styling is applied.
        if (!info?.headerRows.includes(row.rowIndex)) continue;
        cell.style.fontWeight = 'bold';
        // A background that the cell already has wins over the header color.
        cell.style.backgroundColor ||= look.TABLE_HEADER_BACKGROUND;
      }
    }
  });
}

/**
 * Gathers neighboring quote paragraphs into one blockquote. Once the first has moved, its
 * blockquote is the previous sibling of the next one, which then joins it; any other element in
 * between starts a new quote.
 */
export function wrapBlockquotes(article: HTMLElement): void {
  for (const paragraph of article.querySelectorAll<HTMLElement>('p[data-type="blockquote"]')) {
    let quote = paragraph.previousElementSibling;
    if (quote?.tagName !== 'BLOCKQUOTE') {
      quote = createStyled(article.ownerDocument, 'blockquote', {
        margin: '0',
        padding: '0 0 0 11px',
        'border-left': `4px solid ${look.QUOTE_BAR_COLOR}`,
        color: look.QUOTE_TEXT_COLOR,
      });
      paragraph.before(quote);
    }
    paragraph.removeAttribute('data-type');
    // These zeros read back as "0px", which is truthy, so the spacing pass keeps them unless the
    // tree gives a spacing of its own.
    setStyles(paragraph, { 'margin-top': '0', 'margin-bottom': '0' });
    forceTextColor(paragraph, look.QUOTE_TEXT_COLOR);
    quote.append(paragraph);
  }
}

export function normalizeDividers(article: HTMLElement): void {
  for (const rule of article.querySelectorAll('hr')) {
    rule.removeAttribute('style');
    setStyles(rule, {
      border: 'none',
      'border-top': `1px solid ${look.DIVIDER_COLOR}`,
      height: '0',
      margin: '0',
    });
    const wrapper = createStyled(article.ownerDocument, 'div', { padding: look.DIVIDER_PADDING });
    // The wrapper takes the divider's place before the divider moves into it; the other way round,
    // the position would be lost.
    rule.before(wrapper);
    wrapper.append(rule);
  }
}

export function normalizeCodeBlocks(article: HTMLElement): void {
  for (const block of article.querySelectorAll('pre')) {
    setStyles(block, {
      width: 'fit-content',
      'min-width': 'min(500px, 100%)',
      'max-width': '100%',
      'box-sizing': 'border-box',
      margin: `${look.PARAGRAPH_SPACING} 0`,
      padding: '12px 16px',
      background: look.CODE_BACKGROUND,
      border: `1px solid ${look.CODE_BORDER_COLOR}`,
      'border-radius': look.BLOCK_RADIUS,
      'font-family': look.CODE_FONT_FAMILY,
      'font-size': '16px',
      'line-height': '1.4',
      'white-space': 'pre-wrap',
    });
    // Inline styles on the inner code would override the font and size set on the block.
    for (const code of block.querySelectorAll('code')) code.removeAttribute('style');
  }
}

export function restoreHeadingNumbers(
  article: HTMLElement,
  symbols: readonly (HeadingSymbol | undefined)[],
): void {
  const headings = article.querySelectorAll(headingSelector);
  // Better no numbers at all than numbers on the wrong headings.
  if (headings.length !== symbols.length) return;
  symbols.forEach((symbol, index) => {
    if (!symbol) return;
    // The no-break space keeps the number on the same line as the start of the heading text.
    const badge = createStyled(
      article.ownerDocument,
      'span',
      symbol.styles,
      `${symbol.text}\u00a0`,
    );
    headings[index]?.prepend(badge);
  });
}

export function normalizeHeadingFonts(article: HTMLElement): void {
  for (const { style, tagName } of article.querySelectorAll<HTMLElement>(headingSelector)) {
    // The digit in the tag name picks the size: H3 gives index 2, which is 14pt. A size already
    // set on the heading stays.
    style.fontSize ||= `${look.HEADING_FONT_SIZES_PT[Number(tagName[1]) - 1]}pt`;
    style.fontWeight ||= 'bold';
  }
}

/**
 * An "auto" rule, also the default, makes the value a unitless multiplier, so 2 becomes "2"; under
 * any other rule 18 becomes "18pt". Undefined lets the caller fall back.
 */
function lineHeightOf({ line, lineRule = 'auto' }: AslSpacing = {}) {
  if (line === undefined) return undefined;
  return lineRule === 'auto' ? String(line) : `${line}pt`;
}

/**
 * Sets margins and line height on each leaf, preferring the tree's value, then the block's own
 * style, then the default. It reads data-type on containers, so it must run before data attributes
 * are stripped.
 */
export function normalizeBlockSpacing(
  article: HTMLElement,
  leaves: readonly (AslSpacing | undefined)[],
): void {
  const blocks = collectLeafBlocks(article);
  blocks.forEach((block, index) => {
    const spacing = blocks.length === leaves.length ? leaves[index] : undefined;
    const margin = block.closest('li, td, th, blockquote, [data-type="container"]')
      ? look.COMPACT_PARAGRAPH_SPACING
      : look.PARAGRAPH_SPACING;
    const { style } = block;
    // A spacing of 0 is falsy and falls through to the block's own margin or the default.
    style.marginTop = spacing?.before ? `${spacing.before}pt` : style.marginTop || margin;
    style.marginBottom = spacing?.after ? `${spacing.after}pt` : style.marginBottom || margin;
    style.lineHeight = lineHeightOf(spacing) ?? (style.lineHeight || look.DOC_LINE_HEIGHT);
  });
}
