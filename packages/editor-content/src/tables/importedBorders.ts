import { combineBorderValue } from 'roosterjs-content-model-dom';
import type { BorderFormat, FormatParser } from 'roosterjs-content-model-types';
import { withLightColors } from '../pipeline/inlineStyles.ts';
import {
  type BorderComponent,
  type CascadeState,
  createCascadeState,
  inheritedStyle,
  resolveBorderValue,
} from './borderCascade.ts';

const sides = [
  ['top', 'borderTop'],
  ['right', 'borderRight'],
  ['bottom', 'borderBottom'],
  ['left', 'borderLeft'],
] as const;

const stateByConversion = new WeakMap<object, CascadeState>();

/** The borders that a browser shows around a cell of a table with a `border` attribute. */
export function resolveLegacyCellBorders(
  cell: HTMLElement,
  table: HTMLElement,
  context: object,
): BorderFormat {
  const state = stateByConversion.get(context) ?? createCascadeState(cell.ownerDocument);
  stateByConversion.set(context, state);
  const tableColor = table
    .getAttribute('bordercolor')
    ?.trim()
    .replace(/^[\da-f]{6}$/i, '#$&');
  // The core moves text colors into the segments, where "currentcolor" no longer finds them.
  const currentColor = inheritedStyle(cell, 'color', 'CanvasText', state);

  const borders: BorderFormat = {};
  for (const [side, key] of sides) {
    const ofCell = (component: BorderComponent) => resolveBorderValue(cell, side, component, state);
    const color =
      ofCell('color') ||
      resolveBorderValue(table, side, 'color', state) ||
      tableColor ||
      'currentcolor';
    borders[key] = combineBorderValue({
      width: ofCell('width') || '1px',
      style: ofCell('style') || (tableColor ? 'solid' : 'inset'),
      color: color === 'currentcolor' ? currentColor : color,
    });
  }
  return borders;
}

/** The core forgets a border that is switched off, and a table style would bring it back. */
export function preserveExplicitZeroBorders(format: BorderFormat, element: HTMLElement): void {
  for (const [, key] of sides) {
    const width = element.style[`${key}Width`];
    const style = element.style[`${key}Style`];
    if (style !== 'none' && style !== 'hidden' && Number.parseFloat(width) !== 0) continue;
    const color = element.style[`${key}Color`];
    // A shorthand leaves its omitted parts as "initial", which is not valid next to other values.
    const given = (value: string) => (value === 'initial' ? '' : value);
    format[key] =
      (element.style[key].includes('initial') ? '' : element.style[key]) ||
      combineBorderValue({
        width: given(width) || '0px',
        style: given(style) || 'solid',
        color: given(color),
      });
  }
}

/** Wraps one of the core's border parsers, whose result is corrected afterwards. */
const correcting =
  (parserName: 'border' | 'borderColor'): FormatParser<BorderFormat> =>
  (format, element, context, defaultStyle) => {
    context.defaultFormatParsers[parserName]?.(format, element, context, defaultStyle);
    const isCell = element.tagName === 'TD' || element.tagName === 'TH';
    if (!isCell && element.tagName !== 'TABLE') return;

    const table = isCell ? element.closest('table') : null;
    const tableBorder = Number.parseInt(table?.getAttribute('border') ?? '', 10);
    if (table && tableBorder > 0 && !table.hasAttribute('rules')) {
      Object.assign(format, resolveLegacyCellBorders(element, table, context));
    } else {
      preserveExplicitZeroBorders(format, element);
    }
    for (const [, key] of sides) format[key] &&= withLightColors(format[key]);
  };

export const parseImportedBorder = correcting('border');

/** The core reads a cell's borders a second time for their colors, which would undo the above. */
export const parseImportedBorderColor = correcting('borderColor');
