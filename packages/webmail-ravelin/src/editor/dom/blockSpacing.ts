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
  // All styles are read before the first change.
  const changes = domUtils.find(container, 'div, p', true).flatMap((element) =>
    spacings.flatMap(([property, side]) => {
      const pixels = Number.parseInt(domUtils.getStyle(element, property), 10);
      const lines = Math.floor(pixels / lineHeight);
      return lines >= 1 && lines <= maxLines
        ? [{ element, property, side, lines, rest: pixels % lineHeight }]
        : [];
    }),
  );
  for (const { element, property, side, lines, rest } of changes) {
    element[side](...Array.from({ length: lines }, () => editor.getEmptyBlock()));
    domUtils.setStyle(element, property, rest);
  }
}

/** The default line height can be a multiple of the font size. */
function getLinePixels(editor: Editor): number {
  const lineHeight = editor.getDefaultLineHeight();
  const value = Number.parseFloat(lineHeight);
  if (Number(lineHeight) !== value) return Math.floor(value);
  return Math.floor(value * Number.parseFloat(domUtils.getStyle(editor.getBody(), 'font-size')));
}
