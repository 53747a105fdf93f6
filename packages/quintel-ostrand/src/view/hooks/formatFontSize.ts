import type { Mark } from '../../model/index.ts';

/** Editors show 14 pixels, their usual size, as 11 points. */
const DEFAULT_SIZE = 14;
const defaultPx = 14.667;
/** Text of a word processor keeps its proportion to the usual size. */
export const FONTSIZE_BIGGER: number = defaultPx / DEFAULT_SIZE;

/** The CSS size for a font-size mark; nothing where the mark's own size stays. */
export function formatFontSize(mark: Pick<Mark, 'data'> | null | undefined): string {
  const { value, szUnit = 'px' } = mark?.data ?? {};
  if (typeof value !== 'number') return '';
  if (szUnit === 'pt') return `${value * FONTSIZE_BIGGER}pt`;
  return szUnit === 'px' && value === DEFAULT_SIZE ? `${defaultPx}px` : '';
}
