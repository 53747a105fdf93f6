import * as domUtils from '../../dom/domUtils.ts';
import type { Editor } from '../types.ts';

const spacings = [
  ['padding-top', 'before'],
  ['padding-bottom', 'after'],
  ['margin-top', 'before'],
  ['margin-bottom', 'after'],
] as const;

/** More is layout, not empty lines. */
const maxLines = 20;

/** Turns the space above and below paragraphs into empty lines, as far as it makes whole lines. */
export function convertBlockSpacing(container: HTMLElement, editor: Editor): void {
  const lineHeight = getLinePixels(editor);
  if (!(lineHeight >= 1)) return;
  const toLines = (pixels: number) => {
    const lines = Math.floor(pixels / lineHeight);
    return lines <= maxLines ? lines : 0;
  };
  // All styles are read before the first change.
  const changes = domUtils.find(container, 'div, p', true).flatMap((element) =>
    spacings.flatMap(([property, side]) => {
      // Where two margins meet, only the larger one is seen.
      const shared = property === 'margin-top' ? readMarginAbove(element) : 0;
      const pixels = Math.max(0, readPixels(element, property) - shared);
      const lines = toLines(pixels);
      // With empty lines between them, the margins meet no longer.
      const isChanged = lines > 0 || toLines(shared) > 0;
      return isChanged ? [{ element, property, side, lines, rest: pixels % lineHeight }] : [];
    }),
  );
  for (const { element, property, side, lines, rest } of changes) {
    element[side](...Array.from({ length: lines }, () => editor.getEmptyBlock()));
    domUtils.setStyle(element, property, rest);
  }
}

function readMarginAbove({ previousElementSibling: above }: Element): number {
  return above?.matches('div, p') ? readPixels(above, 'margin-bottom') : 0;
}

function readPixels(element: Element, property: string): number {
  return Math.max(0, Number.parseInt(domUtils.getStyle(element, property), 10) || 0);
}

/** The default line height can be a multiple of the font size. */
function getLinePixels(editor: Editor): number {
  const lineHeight = editor.getDefaultLineHeight();
  const value = Number.parseFloat(lineHeight);
  if (Number(lineHeight) !== value) return Math.floor(value);
  return Math.floor(value * Number.parseFloat(domUtils.getStyle(editor.getBody(), 'font-size')));
}
