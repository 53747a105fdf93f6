import { minZoom } from '../../frame/fitToWidth.ts';
import { disableScaleAttribute, measuringAttribute, scaleWrapClass } from './analyseBody.ts';
import { flagsOf } from './elementFlags.ts';
import { fixParentAlign, splitTreeAt } from './splitTree.ts';

/** The declared width of a block, in pixels. */
export const declaredWidthAttribute = '_ow';
export const scaledAttribute = '_scale';
const filledWidth = '100%';
export const holderClass = 'zuv_scale_holder';

const blockSelector =
  'table, div, p, center, section, article, header, footer, main, blockquote, pre, ul, ol, h1, h2, h3, h4, h5, h6';

const readPixels = (width: string | null) =>
  Number(/^\s*(\d+)(?:\.\d+)?(?:px)?\s*$/i.exec(width ?? '')?.[1] ?? 0);

/** The blocks with a width in pixels, which the frame may be too narrow for. */
export function detectBlockWidthNode(parent: Element): HTMLElement[] {
  const withWidth = parent.querySelectorAll<HTMLElement>('[style*="width"], table[width]');
  return [...withWidth].filter((block) => {
    if (!block.matches(blockSelector)) return false;
    if (block.hasAttribute(measuringAttribute) || block.hasAttribute(disableScaleAttribute)) {
      return false;
    }
    const width = readPixels(block.style.width || block.getAttribute('width'));
    if (width > 0) block.setAttribute(declaredWidthAttribute, `${width}`);
    return width > 0;
  });
}

/** Lets blocks that are wider than the frame follow its width, and the others have their own. */
export function fixAllBlockWidth(nodes: readonly HTMLElement[], frameWidth: number): void {
  for (const block of nodes) {
    const { style } = block;
    const declared = readPixels(block.getAttribute(declaredWidthAttribute));
    if (declared > frameWidth) {
      style.width = 'auto';
      // Without its width, a table would shrink to its content.
      if (block.localName !== 'table' || style.minWidth) continue;
      style.minWidth = filledWidth;
      flagsOf(block).manualSetMinWidth = true;
    } else {
      // A width that is only an attribute still holds.
      if (style.width) style.width = `${declared}px`;
      if (!flagsOf(block).manualSetMinWidth) continue;
      style.minWidth = '';
      flagsOf(block).manualSetMinWidth = false;
    }
  }
}

const flexibleParts = 'img, table, tbody, thead, tfoot, tr, td, th';

/** Whether text in a table runs over the fixed height of its block, as it does when it wraps more. */
export function hasCutOffText(body: HTMLElement): boolean {
  const withHeight = body.querySelectorAll<HTMLElement>('table [style*="height"]');
  return [...withHeight].some(
    (block) =>
      /\dp[xt]$/.test(block.style.height) &&
      !block.matches(flexibleParts) &&
      block.clientHeight > 0 &&
      block.scrollHeight > block.clientHeight + 2,
  );
}

/** Lets the rows and blocks of a table be as high as their content. */
export function fixTableChildrenHeight(table: HTMLTableElement): void {
  for (const element of table.querySelectorAll<HTMLElement>('[style*="height"]:not(img)')) {
    element.style.height = 'auto';
  }
  for (const element of table.querySelectorAll('[height]:not(img)')) {
    element.removeAttribute('height');
  }
  flagsOf(table).fixchildren = true;
}

/**
 * Puts a table that is wider than the body into a wrap, which can be scaled without touching the
 * table's own styles. Returns the wrap, or undefined for a table that fits.
 */
export function fixTableWidth(
  table: HTMLTableElement,
  measuringNode: HTMLElement,
): HTMLElement | undefined {
  const existing = table.parentElement?.closest<HTMLElement>(`.${scaleWrapClass}`);
  if (existing) {
    flagsOf(table).fixwidth = true;
    return existing;
  }
  // The measuring node itself is wider; the block around it is as wide as the body.
  const room = measuringNode.parentElement?.getBoundingClientRect();
  if (!room || table.getBoundingClientRect().right <= room.right + 1) return undefined;

  const { ownerDocument } = table;
  const holder = createHolder(ownerDocument);
  const wrap = ownerDocument.createElement('table');
  const cell = wrap.insertRow().insertCell();
  wrap.className = scaleWrapClass;
  wrap.setAttribute('role', 'presentation');
  // The mail's styles for tables and cells are not meant for these.
  wrap.style.cssText =
    'all: unset; display: table; width: 100%; border-collapse: collapse; border-spacing: 0';
  cell.style.cssText = 'all: unset; display: table-cell';
  table.before(holder);
  holder.append(wrap);
  cell.append(table);
  flagsOf(table).fixwidth = true;
  return wrap;
}

/** A block that ends where its scaled content ends. */
function createHolder(ownerDocument: Document): HTMLElement {
  const holder = ownerDocument.createElement('div');
  holder.className = holderClass;
  holder.style.cssText = 'all: unset; display: flow-root';
  return holder;
}

export function clearNodeScale(element: HTMLElement): void {
  element.style.transform = '';
  element.style.transformOrigin = '';
  element.removeAttribute(scaledAttribute);
}

/** Scales a wrap or an image down to the room it has. `domBreaked` tells that a block was split. */
export function scaleNodeWidth(element: HTMLElement, frameWidth: number): { domBreaked: boolean } {
  if (element.hasAttribute(scaledAttribute)) {
    clearNodeScale(element);
    element.style.marginBottom = '';
  }
  const { offsetWidth: width, offsetHeight: height } = element;
  Object.assign(flagsOf(element), { ifrwidth: frameWidth, lastwidth: width, lastheight: height });
  const isImage = element.localName === 'img';
  if (isImage && width <= frameWidth) return { domBreaked: false };

  let domBreaked = false;
  if (isImage && !element.parentElement?.classList.contains(holderClass)) {
    const href = element.closest('a')?.getAttribute('href');
    const holder = createHolder(element.ownerDocument);
    domBreaked = splitTreeAt(element, holder);
    if (href) element.setAttribute('_href', href);
    fixParentAlign(element);
    element.style.display = 'block';
  }
  const room = Math.min(frameWidth, element.parentElement?.clientWidth ?? frameWidth);
  const scale = room / width;
  if (scale < 1 && scale >= minZoom) {
    element.style.transform = `scale(${scale})`;
    element.style.transformOrigin = '0 0';
    // A transform leaves the layout as it was.
    element.style.marginBottom = `${-height * (1 - scale)}px`;
    element.setAttribute(scaledAttribute, scale.toFixed(3));
  }
  return { domBreaked };
}

/** Gives the blocks in a copy of the body the widths that their author declared. */
export function restoreBlockWidths(root: HTMLElement): void {
  const blocks = root.querySelectorAll<HTMLElement>(`[${declaredWidthAttribute}]`);
  for (const block of [root, ...blocks]) {
    const declared = block.getAttribute(declaredWidthAttribute);
    if (!declared || block.style.width !== 'auto') continue;
    block.style.width = `${declared}px`;
    if (block.style.minWidth === filledWidth) block.style.minWidth = '';
  }
}
