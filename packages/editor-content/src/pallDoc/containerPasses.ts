/*
 * Styles the color blocks of the article and lays out those with a sticker as a two-cell table.
 * Both passes find the blocks in document order and pair them with the infos by index, without
 * comparing counts; a block that has no info gets the defaults. Lists are restored from the
 * container's direct children, so that has to happen before the sticker layout moves those
 * children into a cell.
 */
import type { AslContainer } from './asl.ts';
import * as look from './docStyles.ts';
import { createStyled, setStyles } from './docStyles.ts';
import { restoreContainerLists } from './listPasses.ts';

const findContainers = (article: HTMLElement) =>
  article.querySelectorAll<HTMLElement>('div[data-type="container"]');

export function normalizeContainers(article: HTMLElement, infos: readonly AslContainer[]): void {
  findContainers(article).forEach((container, index) => {
    const info = infos[index];
    const padding = info?.padding ?? [look.CONTAINER_DEFAULT_PADDING];
    // The document always has a 1px frame, which without a color of its own only enlarges the box.
    const frameColor = info?.borderColor ?? (container.style.backgroundColor || 'transparent');
    // One padding value gives "12px", two give "8px 16px", in the order of the CSS shorthand. A
    // radius of 0 is kept as "0px", since only undefined selects the default.
    setStyles(container, {
      margin: `${look.PARAGRAPH_SPACING} 0`,
      padding: padding.map((side) => `${side}px`).join(' '),
      'border-radius':
        info?.borderRadius === undefined ? look.BLOCK_RADIUS : `${info.borderRadius}px`,
      border: `1px solid ${frameColor}`,
    });
    if (info) restoreContainerLists(container, info.childLists);
  });
}

/** Uses a table, because many mail clients know no flex layout. */
export function layoutStickers(article: HTMLElement, infos: readonly AslContainer[]): void {
  const doc = article.ownerDocument;
  const cellStyles = { padding: '0', 'vertical-align': 'top' };
  const stickerStyles = {
    ...cellStyles,
    width: look.STICKER_GUTTER_WIDTH,
    'font-size': look.STICKER_FONT_SIZE,
    'line-height': look.DOC_LINE_HEIGHT,
  };
  findContainers(article).forEach((container, index) => {
    const sticker = infos[index]?.sticker;
    if (!sticker) return;
    const table = createStyled(doc, 'table', { width: '100%', 'border-collapse': 'collapse' });
    table
      .insertRow()
      .append(
        createStyled(doc, 'td', stickerStyles, sticker),
        createStyled(doc, 'td', cellStyles, ...container.childNodes),
      );
    // The container's nodes have already moved into the second cell, so the table ends up as its
    // only child.
    container.append(table);
  });
}
