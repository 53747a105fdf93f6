/*
 * Builds cards for blocks that the copied HTML has lost and puts them back at their places. A
 * table of contents becomes a title with a nested list, and any other block a title with a
 * deadline. Positions are indexes into the article's leaf blocks, so the article must still have
 * the leaves that the tree was counted by. The code needs a browser, as it uses a canvas and the
 * page language.
 */
import type { LostBlock, TocEntry } from './asl.ts';
import { collectLeafBlocks } from './blockPasses.ts';
import * as look from './docStyles.ts';
import { createStyled } from './docStyles.ts';

const cardStyles = {
  display: 'block',
  margin: `${look.PARAGRAPH_SPACING} 0`,
  padding: look.LOST_BLOCK_PADDING,
  'border-radius': look.BLOCK_RADIUS,
  'font-family': look.DOC_FONT_FAMILY,
  'font-size': look.DOC_FONT_SIZE,
  color: look.DOC_TEXT_COLOR,
  'line-height': look.DOC_LINE_HEIGHT,
};

/** Many mail clients ignore a color with transparency. */
function compositeOverWhite(color: string): string | undefined {
  // Paints white and then the color on a single pixel and reads back the mix: black at 0.2 gives
  // 255 × 0.8 = 204 per channel. A color the canvas cannot parse leaves the fill white.
  const canvas = new OffscreenCanvas(1, 1).getContext('2d');
  if (!canvas) return undefined;
  for (const fill of ['#fff', color]) {
    canvas.fillStyle = fill;
    canvas.fillRect(0, 0, 1, 1);
  }
  return `rgb(${canvas.getImageData(0, 0, 1, 1).data.slice(0, 3).join(', ')})`;
}

function formatDeadline(deadline: number | undefined): string {
  // An absent deadline becomes NaN and so takes the same "--" path as a number outside the date
  // range.
  const date = new Date(deadline ?? Number.NaN);
  if (Number.isNaN(date.getTime())) return '--';
  // In Thai, the calendar would otherwise be the Buddhist one, unlike everywhere else in the client.
  return date.toLocaleString(document.documentElement.lang || undefined, {
    calendar: 'gregory',
    dateStyle: 'medium',
    timeStyle: 'short',
  });
}

function createLine(doc: Document, text: string, color?: string) {
  return createStyled(doc, 'p', { margin: `${look.COMPACT_PARAGRAPH_SPACING} 0`, color }, text);
}

/**
 * Calls itself for the children of each entry. No entries give an empty array, so no empty list
 * element appears.
 */
function buildEntryList(doc: Document, entries: readonly TocEntry[]): HTMLElement[] {
  if (entries.length === 0) return [];
  const items = entries.map(({ text, children }) =>
    createStyled(doc, 'li', {}, createLine(doc, text), ...buildEntryList(doc, children)),
  );
  return [createStyled(doc, 'ul', { 'list-style-type': 'disc' }, ...items)];
}

export function buildLostBlock(doc: Document, block: LostBlock): HTMLElement {
  if (block.type === 'toc') {
    const background = block.background && compositeOverWhite(block.background);
    return createStyled(
      doc,
      'nav',
      { ...cardStyles, 'background-color': background },
      createLine(doc, block.title, block.titleColor),
      ...buildEntryList(doc, block.entries),
    );
  }
  // Trimming removes the space after the sign when the title is empty.
  return createStyled(
    doc,
    'aside',
    { ...cardStyles, border: `1px solid ${look.TABLE_BORDER_COLOR}` },
    createLine(doc, `\u23f3 ${block.title}`.trim()),
    createLine(doc, formatDeadline(block.deadline)),
  );
}

export function restoreLostBlocks(article: HTMLElement, blocks: readonly LostBlock[]): void {
  // Collected once before any insertion, because the cards contain paragraphs that would shift the
  // later indexes.
  const leaves = collectLeafBlocks(article);
  for (const block of blocks) {
    const leaf = leaves[block.nextLeafIndex];
    // Climbs from the leaf to the article's direct child, so a card lands before a whole table or
    // list and not inside it.
    const topLevelBlock = leaf && [...article.children].find((child) => child.contains(leaf));
    // An index past the last leaf gives null, which appends at the end. Cards that share a next
    // leaf keep their order.
    article.insertBefore(buildLostBlock(article.ownerDocument, block), topLevelBlock ?? null);
  }
}
