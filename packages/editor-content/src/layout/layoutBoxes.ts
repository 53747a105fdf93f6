import type {
  ContentModelBlockHandler,
  ContentModelFormatContainer,
  ContentModelFormatContainerFormat,
} from 'roosterjs-content-model-types';
import { readStyles, writeStyles } from '../pipeline/inlineStyles.ts';
import { asMailFormat } from '../pipeline/mailFormat.ts';

const positionProperties = ['position', 'top', 'bottom', 'left', 'right'];

/** What places and sizes a box, beyond the margins, padding and borders that the core keeps. */
export const boxProperties = [
  ...positionProperties,
  ...['display', 'float', 'clear', 'box-sizing', 'overflow', 'text-align', 'line-height'],
  ...['flex-direction', 'flex-wrap', 'flex-grow', 'flex-shrink', 'flex-basis', 'order'],
  ...['justify-content', 'align-items', 'align-content', 'align-self', 'row-gap', 'column-gap'],
  ...['width', 'height', 'min-width', 'min-height', 'max-width', 'max-height'],
];

export const isBlockLink = (element: HTMLElement) =>
  element.tagName === 'A' && element.style.display === 'block';

export function isLayoutBox(element: HTMLElement): boolean {
  const { style, parentElement: parent } = element;
  // The live editor wraps a block link in a transparent paragraph.
  const layoutParent = parent?.style.display === 'contents' ? parent.parentElement : parent;
  if (layoutParent?.style.display === 'flex' || style.display === 'flex') return true;
  if (style.float === 'left' || style.float === 'right' || isBlockLink(element)) return true;
  if (element.tagName !== 'DIV') return false;
  if (style.position === 'relative') return true;
  return Boolean(
    (style.lineHeight || style.borderRadius) && element.querySelector('[style*="flex" i]'),
  );
}

export function parseBox(format: ContentModelFormatContainerFormat, element: HTMLElement): void {
  if (element.tagName === 'A' || !isLayoutBox(element)) return;
  asMailFormat(format).mailBoxStyle = readStyles(element, boxProperties);
  // The core's import drops this value.
  if (element.style.display === 'flex') format.display = 'flex';
}

export function applyBox(format: object, element: HTMLElement): void {
  writeStyles(element, asMailFormat(format).mailBoxStyle);
}

export function parseImagePosition(format: object, element: HTMLElement): void {
  if (element.style.position !== 'relative') return;
  asMailFormat(format).mailImagePosition = readStyles(element, positionProperties);
}

export function applyImagePosition(format: object, element: HTMLElement): void {
  writeStyles(element, asMailFormat(format).mailImagePosition);
}

export function parseInline(format: object, element: HTMLElement): void {
  const link = element.tagName === 'SPAN' ? element.closest('a') : null;
  if (!link || !isBlockLink(link)) return;
  const style = readStyles(element, ['float', ...positionProperties, 'margin']);
  if (style) asMailFormat(format).mailInlineStyle = style;
}

export function applyInline(format: object, element: HTMLElement): void {
  writeStyles(element, asMailFormat(format).mailInlineStyle);
}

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
      if (block.blockType === 'Paragraph' && block.isImplicit) block.format = {};
    }
  }
  return context.defaultModelHandlers.formatContainer(doc, parent, container, context, refNode);
};
