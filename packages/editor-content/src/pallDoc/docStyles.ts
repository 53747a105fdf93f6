/**
 * Holds the measures and colors that the passes share, with the small DOM helpers that apply them.
 * Sizes that enter a calculation are plain numbers, and the others are ready CSS strings. Elements
 * are built through createStyled, which relies on setStyles to skip absent values. The ratio here
 * follows from CSS, where an inch is 96px or 72pt.
 */
export const PX_PER_PT = 4 / 3;

export const DOC_FONT_FAMILY =
  '"Helvetica Neue", Arial, "PingFang SC", "Microsoft YaHei", sans-serif';
/**
 * Also the fallback when inline code finds no font size on its ancestors, hence the number beside
 * the string below.
 */
export const DOC_FONT_SIZE_PT = 11;
export const DOC_FONT_SIZE = `${DOC_FONT_SIZE_PT}pt`;
export const DOC_LINE_HEIGHT = '1.7';
export const DOC_TEXT_COLOR = '#1f2329';
/**
 * Indexed by heading level minus one, so it needs six entries.
 */
export const HEADING_FONT_SIZES_PT = [20, 16, 14, 12, 11, 11];
export const LINK_COLOR = '#1f6feb';

export const PARAGRAPH_SPACING = '8px';
export const COMPACT_PARAGRAPH_SPACING = '2px';
export const BLOCK_RADIUS = '6px';
export const QUOTE_BAR_COLOR = '#d0d3d8';
export const QUOTE_TEXT_COLOR = '#646a73';
export const DIVIDER_COLOR = '#dee0e3';
export const DIVIDER_PADDING = '12px 0';
export const TABLE_BORDER_COLOR = '#d0d3d8';
export const TABLE_HEADER_BACKGROUND = '#f2f3f5';
export const LOST_BLOCK_PADDING = '12px 16px';
/**
 * A number without a unit, because the container pass appends "px" to each side.
 */
export const CONTAINER_DEFAULT_PADDING = 12;
export const STICKER_GUTTER_WIDTH = '32px';
export const STICKER_FONT_SIZE = '18px';

export const TASK_CHECKED = '☑';
export const TASK_UNCHECKED = '☐';
export const TASK_ITEM_PADDING = '2px 0';
export const TASK_DONE_TEXT_COLOR = '#8f959e';
export const LIST_INDENT_FIRST = '24px';
export const LIST_INDENT_NESTED = '20px';

export const CODE_BACKGROUND = '#f7f8fa';
export const CODE_BORDER_COLOR = '#dee0e3';
export const CODE_FONT_FAMILY = 'Menlo, Consolas, "Courier New", monospace';
export const INLINE_CODE_BACKGROUND = '#f2f3f5';
/**
 * Relative to the surrounding text: at 11pt, code gets 11 × 4/3 × 0.9 = 13.2px.
 */
export const INLINE_CODE_FONT_SCALE = 0.9;

/**
 * Skips undefined and empty values, so callers can pass optional styles and an earlier value
 * survives. Names must be in CSS form, such as "margin-top", because setProperty does not accept
 * camel case.
 */
export function setStyles(element: HTMLElement, styles: Record<string, string | undefined>): void {
  for (const [property, value] of Object.entries(styles)) {
    if (value) element.style.setProperty(property, value);
  }
}

/**
 * Strings become text nodes and are not parsed as markup. A node that is already in the document
 * is moved, not copied.
 */
export function createStyled<Tag extends keyof HTMLElementTagNameMap>(
  doc: Document,
  tag: Tag,
  styles: Record<string, string | undefined>,
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const element = doc.createElement(tag);
  setStyles(element, styles);
  element.append(...children);
  return element;
}

/** Colors an element, overriding the spans inside it that have a color of their own. */
export function forceTextColor(element: HTMLElement, color: string): void {
  element.style.color = color;
  // Spans without a color are left alone, since they inherit the new one.
  for (const span of element.querySelectorAll('span')) span.style.color &&= color;
}

export const roundToTwoDecimals = (value: number) => Math.round(value * 100) / 100;
