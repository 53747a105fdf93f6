import { isElement } from '../../dom/domUtils.ts';
import { removeStyle } from './edit.ts';
import { isEmptyNode, isTagNode } from './nodeTests.ts';
import { formatCSSText, parseCSSText } from './styleText.ts';

/** By the `size` attribute of a `font` element. */
export const FONT_SIZE_MAP: Readonly<Record<string, string | undefined>> = {
  1: '12px',
  2: '13px',
  3: '16px',
  4: '18px',
  5: '24px',
  6: '32px',
  7: '48px',
};

/** Returns the span that takes the place of a `font` element. An empty one is only removed. */
export function replaceFontToSpan(font: HTMLElement): HTMLElement | undefined {
  if (isEmptyNode(font, true)) {
    font.remove();
    return undefined;
  }
  const attributes = {
    color: font.getAttribute('color'),
    'font-family': font.getAttribute('face'),
    'font-size': FONT_SIZE_MAP[font.getAttribute('size') ?? ''],
  };
  const styles = parseCSSText(font);
  for (const [name, value] of Object.entries(attributes)) {
    if (value) styles[name] ??= value;
  }
  const span = font.ownerDocument.createElement('span');
  span.append(...font.childNodes);
  span.style.cssText = formatCSSText(styles);
  font.replaceWith(span);
  return span;
}

/** Clears properties, whose names are separated by blanks, in the element and all it holds. */
export function removeFontStyle(element: Node, names: string | null | undefined): void {
  const properties = names?.split(' ').filter(Boolean) ?? [];
  if (properties.length === 0 || !isElement(element)) return;
  const isFont = isTagNode(element, 'font');
  const target = isFont ? replaceFontToSpan(element) : element;
  if (target) for (const property of properties) removeStyle(target, property);
  if (!isFont) for (const child of [...element.children]) removeFontStyle(child, names);
}
