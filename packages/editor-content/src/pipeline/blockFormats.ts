import type {
  ContentModelBlockFormat,
  ContentModelDividerFormat,
  ContentModelFormatContainerFormat,
} from 'roosterjs-content-model-types';
import { asMailFormat } from './mailFormat.ts';

/** The core drops `align` next to `text-align`, but on a rule it positions the rule itself. */
export function parseDividerAlignment(format: ContentModelDividerFormat, element: HTMLElement) {
  if (element.tagName !== 'HR') return;
  const align = element.getAttribute('align')?.toLowerCase();
  const startSide = format.direction === 'rtl' ? 'right' : 'left';
  if (align === 'center') format.htmlAlign = 'center';
  if (align === 'left' || align === 'right')
    format.htmlAlign = align === startSide ? 'start' : 'end';
}

export function parsePreBorderBox(format: object, element: HTMLElement): void {
  if (element.tagName === 'PRE' && element.style.boxSizing === 'border-box') {
    asMailFormat(format).preBorderBox = true;
  }
}

export function applyPreBorderBox(format: object, element: HTMLElement): void {
  if (asMailFormat(format).preBorderBox) element.style.boxSizing = 'border-box';
}

/** The core omits a margin that equals its default, but a browser would then indent by 40px. */
export function applyQuoteMargins(format: ContentModelFormatContainerFormat, element: HTMLElement) {
  if (element.tagName !== 'BLOCKQUOTE') return;
  element.style.marginLeft = format.marginLeft || '0px';
  element.style.marginRight = format.marginRight || '0px';
}

/** Carries the mark of a quoted mail that the user has unfolded. */
export function parseUnfoldedQuote(format: object, element: HTMLElement): void {
  if (element.hasAttribute('_quote')) asMailFormat(format).isUnfoldedQuote = true;
}

export function applyUnfoldedQuote(format: object, element: HTMLElement): void {
  if (asMailFormat(format).isUnfoldedQuote) element.setAttribute('_quote', '1');
}

/** Its text inherits the alignment. The core would hand it on to tables, which a browser doesn't. */
export function parseCenter(format: ContentModelBlockFormat, element: HTMLElement): void {
  if (element.tagName === 'CENTER' && !element.style.textAlign) delete format.textAlign;
}
