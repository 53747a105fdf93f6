/*
 * Finds the colour behind a caret and tells whether black or white stands out against it. The
 * search starts at the piece of text beside the caret, or at the block, and climbs through the
 * parents to the first background that is opaque enough. Computed styles are parsed into four
 * numbers, whose luminance then decides.
 */
import type { AnyPoint } from '../../model/index.ts';
import type { PlainRect } from '../dom/geometry.ts';
import { Selector } from '../dom/Selector.ts';

export type Rgba = readonly [red: number, green: number, blue: number, alpha: number];

/** Above, black is easier to see than white. */
export const LUMINANCE_THRESHOLD = 0.179;
/** Below, the colour behind shows through. */
export const ALPHA_THRESHOLD = 0.5;

const RE_RGB = /^rgba?\(([^)]*)\)/i;
const white: Rgba = [255, 255, 255, 1];
/** What the page reports for an element without a background. */
const TRANSPARENT = 'rgba(0, 0, 0, 0)';

export function isCoordInsideDOMRect(
  x: number,
  y: number,
  { left, right, top, bottom }: Pick<DOMRect, 'left' | 'right' | 'top' | 'bottom'>,
): boolean {
  return left <= x && x <= right && top <= y && y <= bottom;
}

/**
 * Reads the form with commas: 'rgb(10, 20, 30)' gives [10, 20, 30, 1]. Fewer than three parts, or
 * another notation, give null, and the search moves on to the parent.
 */
export function rgbaFromString(text: string): Rgba | null {
  const [red, green, blue, alpha = '1'] = RE_RGB.exec(text)?.[1]?.split(',') ?? [];
  if (red === undefined || green === undefined || blue === undefined) return null;
  const toInteger = (part: string) => Number.parseInt(part, 10);
  return [toInteger(red), toInteger(green), toInteger(blue), Number.parseFloat(alpha)];
}

/** As WCAG 2.0 defines it, from 0 for black to 1 for white. */
export function getLuminance([red, green, blue]: Rgba): number {
  const toLinear = (channel: number) => {
    const share = channel / 255;
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  };
  return 0.2126 * toLinear(red) + 0.7152 * toLinear(green) + 0.0722 * toLinear(blue);
}

/**
 * Grey 128 has a luminance of about 0.216 and gets a black caret, grey 100 with about 0.127 a
 * white one.
 */
export const getCaretColor = (background: Rgba): 'black' | 'white' =>
  background === white || getLuminance(background) > LUMINANCE_THRESHOLD ? 'black' : 'white';

/** The colour behind the caret. */
export function getBgColor(block: Element, caret: PlainRect, point: AnyPoint): Rgba {
  const leaves = point.isTextPoint
    ? block.querySelectorAll(`[${Selector.key}^="${CSS.escape(point.key)}:"]`)
    : [];
  const middle = caret.top + caret.height / 2;
  // Text that wraps has a rectangle per line; a single box around them would also cover places
  // where it has no letters.
  const leaf = [...leaves].find((each) =>
    [...each.getClientRects()].some((rect) => isCoordInsideDOMRect(caret.left, middle, rect)),
  );
  for (let element: Element | null = leaf ?? block; element; element = element.parentElement) {
    const { backgroundColor } = getComputedStyle(element);
    const color = backgroundColor === TRANSPARENT ? null : rgbaFromString(backgroundColor);
    // An alpha of exactly 0.5 isn't enough, and an element without width has no area to show its
    // colour.
    if (color && color[3] > ALPHA_THRESHOLD && element.getBoundingClientRect().width > 0) {
      return color;
    }
  }
  return white;
}
