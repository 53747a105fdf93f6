import { readStyles, writeStyles } from './inlineStyles.ts';
import { asMailFormat } from './mailFormat.ts';

const backgroundProperties = [
  'background-image',
  'background-size',
  'background-position',
  'background-repeat',
];

/** A `background` shorthand without an image reports "initial". */
export const hasBackgroundImage = ({ style }: HTMLElement) =>
  !['', 'none', 'initial'].includes(style.backgroundImage);

export function parseBackgroundImage(format: object, element: HTMLElement): void {
  if (!hasBackgroundImage(element)) return;
  asMailFormat(format).backgroundImageStyle = readStyles(element, backgroundProperties);
}

/** The core runs row parsers for table sections too, whose image would repeat on every row. */
export function parseTableRowBackground(format: object, element: HTMLElement): void {
  if (element.tagName === 'TR') parseBackgroundImage(format, element);
}

export function applyBackgroundImage(format: object, element: HTMLElement): void {
  writeStyles(element, asMailFormat(format).backgroundImageStyle);
}
