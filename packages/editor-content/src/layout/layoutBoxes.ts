/*
 * Carries the inline CSS that places and sizes content through the content model, in format fields
 * of its own beside the formats that the core handles. Each parse function reads a list of
 * properties from an element into one `mail…` field, and the apply function of the same kind
 * writes that field to the rendered element, so both must name the same field. Boxes and spacers
 * share `mailBoxStyle`. A flex row is also marked by `format.display`, which the container
 * renderer checks before it hands over to the default handler.
 */
import { addBlock, createDivider } from 'roosterjs-content-model-dom';
import type {
  ContentModelBlockHandler,
  ContentModelFormatContainer,
  ContentModelFormatContainerFormat,
  ContentModelTableFormat,
  ElementProcessor,
} from 'roosterjs-content-model-types';
import { readStyles, writeStyles } from '../pipeline/inlineStyles.ts';
import { asMailFormat } from '../pipeline/mailFormat.ts';

/**
 * Kept as a list of its own because images and spans in block links carry these without the other
 * box properties.
 */
const positionProperties = ['position', 'top', 'bottom', 'left', 'right'];

/** What places and sizes a box, beyond the padding and borders that the core keeps. */
export const boxProperties = [
  ...positionProperties,
  ...['display', 'float', 'clear', 'box-sizing', 'overflow', 'text-align', 'line-height'],
  'font-size',
  ...['vertical-align', 'border-radius', 'box-shadow', 'opacity', 'direction', 'justify-items'],
  ...['grid-template-columns', 'grid-template-rows', 'grid-column', 'grid-row', 'grid-auto-flow'],
  ...['flex-direction', 'flex-wrap', 'flex-grow', 'flex-shrink', 'flex-basis', 'order'],
  ...['justify-content', 'align-items', 'align-content', 'align-self', 'row-gap', 'column-gap'],
  ...['width', 'height', 'min-width', 'min-height', 'max-width', 'max-height'],
];

const sides = ['top', 'right', 'bottom', 'left'];

export const marginProperties = sides.map((side) => `margin-${side}`);

/**
 * A radius is no size, but it is enough to make a `div` a box, so that its rounded corners
 * survive.
 */
const sizeProperties = ['width', 'min-width', 'max-width', 'height', 'min-height', 'border-radius'];

/** Whether a box has a place or size of its own, other than a line of text. */
function isSized({ style }: HTMLElement): boolean {
  // A zero counts as a size here, since only an empty value and `auto` are passed over: `height:
  // 0px` makes a box, `width: auto` does not.
  return (
    !['', 'block', 'none'].includes(style.display) ||
    style.marginLeft === 'auto' ||
    style.marginRight === 'auto' ||
    sizeProperties.some((property) => {
      const value = style.getPropertyValue(property);
      return value !== '' && value !== 'auto';
    })
  );
}

export const isBlockLink = (element: HTMLElement) =>
  element.tagName === 'A' && element.style.display === 'block';

/**
 * Flex items, flex rows, floats and block links count whatever their tag is, so these tests come
 * before the one for the tag. Only a `div` or `center` can also qualify by position, size or line
 * height.
 */
export function isLayoutBox(element: HTMLElement): boolean {
  const { style, parentElement: parent } = element;
  // The live editor wraps a block link in a transparent paragraph.
  const layoutParent = parent?.style.display === 'contents' ? parent.parentElement : parent;
  // A child of a flex container is laid out as an item of its own, even when it has no style.
  if (layoutParent?.style.display === 'flex' || style.display === 'flex') return true;
  if (style.float === 'left' || style.float === 'right' || isBlockLink(element)) return true;
  if (element.tagName !== 'DIV' && element.tagName !== 'CENTER') return false;
  if (style.position === 'relative' || isSized(element)) return true;
  // A line height alone matters only around flex content. The selector looks for the text "flex"
  // anywhere in a style attribute, so a descendant with just `flex-grow` matches too.
  return Boolean(style.lineHeight && element.querySelector('[style*="flex" i]'));
}

/**
 * Leaves the format untouched for anything that is no box. Links are turned away here although
 * `isLayoutBox` accepts a block link.
 */
export function parseBox(format: ContentModelFormatContainerFormat, element: HTMLElement): void {
  // `isLayoutBox` gives up on these tags before it looks at their size, so a paragraph with
  // `width: 200px` is recognized only by this test.
  const isSizedLine = /^(?:P|H[1-6])$/.test(element.tagName) && isSized(element);
  if (element.tagName === 'A' || !(isLayoutBox(element) || isSizedLine)) return;
  asMailFormat(format).mailBoxStyle = readStyles(element, [...boxProperties, ...marginProperties]);
  // The core's import drops this value.
  if (element.style.display === 'flex') format.display = 'flex';
}

const spacerProperties = [
  ...['clear', 'width', 'height', 'line-height', 'font-size', 'background-color'],
  ...marginProperties,
  ...sides.flatMap((side) => [`padding-${side}`, `border-${side}`]),
];

/** An empty element that keeps others apart, or below those at the side. The core would drop it. */
export const isSpacer = ({ childNodes, style }: HTMLElement) =>
  childNodes.length === 0 && Boolean(style.clear || Number.parseFloat(style.height) > 0);

/**
 * Never reads children, so it suits only elements that `isSpacer` accepts. Background and borders
 * are kept as well, because a spacer can show as a coloured bar or line.
 */
export const processSpacer: ElementProcessor<HTMLElement> = (group, element) => {
  const divider = createDivider('div');
  asMailFormat(divider.format).mailBoxStyle = readStyles(element, spacerProperties);
  addBlock(group, divider);
};

export function applyBox(format: object, element: HTMLElement): void {
  writeStyles(element, asMailFormat(format).mailBoxStyle);
}

/** The core drops a padding of zero, and puts the text's size and line height on the text alone. */
const cellProperties = [
  ...sides.map((side) => `padding-${side}`),
  ...['font-size', 'line-height', 'min-width', 'max-width', 'border-radius', 'overflow', 'display'],
];

const tableProperties = [
  ...['float', 'clear', 'min-width', 'max-width', 'border-radius', 'overflow'],
  ...sides.map((side) => `padding-${side}`),
];

export function parseCellLayout(format: object, element: HTMLElement): void {
  asMailFormat(format).mailCellStyle = readStyles(element, cellProperties);
}

export function applyCellLayout(format: object, element: HTMLElement): void {
  writeStyles(element, asMailFormat(format).mailCellStyle);
}

/** The core ignores the `align` of a table that also aligns its text. */
export function parseTableLayout(format: ContentModelTableFormat, element: HTMLElement): void {
  const align = element.getAttribute('align')?.toLowerCase();
  const isSide = align === 'left' || align === 'right';
  // `align="RIGHT"` becomes `float: right;`. An inline float takes precedence over the attribute,
  // and the property list above already includes it.
  const float = isSide && !element.style.float ? `float: ${align};` : '';
  if (align === 'center' && element.style.textAlign) format.htmlAlign = 'center';
  asMailFormat(format).mailTableStyle = readStyles(element, tableProperties) + float;
}

export function applyTableLayout(format: object, element: HTMLElement): void {
  writeStyles(element, asMailFormat(format).mailTableStyle);
}

/**
 * Offsets are recorded for relative positions only; an image with `absolute` or `fixed` gets
 * nothing from this.
 */
export function parseImagePosition(format: object, element: HTMLElement): void {
  if (element.style.position !== 'relative') return;
  asMailFormat(format).mailImagePosition = readStyles(element, positionProperties);
}

export function applyImagePosition(format: object, element: HTMLElement): void {
  writeStyles(element, asMailFormat(format).mailImagePosition);
}

/**
 * Applies to spans at any depth inside a block link, where they can be floated or shifted within
 * the button. The field stays unset when none of the properties is present.
 */
export function parseInline(format: object, element: HTMLElement): void {
  const link = element.tagName === 'SPAN' ? element.closest('a') : null;
  if (!link || !isBlockLink(link)) return;
  const style = readStyles(element, ['float', ...positionProperties, 'margin']);
  if (style) asMailFormat(format).mailInlineStyle = style;
}

export function applyInline(format: object, element: HTMLElement): void {
  writeStyles(element, asMailFormat(format).mailInlineStyle);
}

/**
 * Both conditions are needed: `parseBox` sets the two together for a flex element, so a container
 * with the display value alone is not treated as a row.
 */
export const isFlexRow = (format: Readonly<ContentModelFormatContainerFormat>) =>
  format.display === 'flex' && asMailFormat(format).mailBoxStyle !== undefined;

export const renderLayoutContainer: ContentModelBlockHandler<ContentModelFormatContainer> = (
  doc,
  parent,
  container,
  context,
  refNode,
) => {
  if (isFlexRow(container.format)) {
    // An inherited format would make the core wrap an implicit paragraph, which turns the
    // runs of the row into a single flex item.
    for (const block of container.blocks) {
      // This changes the model itself, not a copy. Only implicit paragraphs directly in the row
      // lose their format; explicit ones are real elements and keep theirs.
      if (block.blockType === 'Paragraph' && block.isImplicit) block.format = {};
    }
  }
  // Going through `modelHandlers` instead would lead back here wherever this function is
  // registered as the override.
  return context.defaultModelHandlers.formatContainer(doc, parent, container, context, refNode);
};
