/*
 * Goes through the styled elements of the pasted content and drops the properties that the caret's
 * surroundings, or plain defaults, supply already. Inherited properties are compared with the
 * computed style around the text, the others are put to isDefault. An element left without styles
 * also loses its style attribute.
 */
import * as domUtils from '../../dom/domUtils.ts';
import { getComputedStyleOf } from '../../dom/styles.ts';
import * as domHelper from '../dom/domHelper.ts';
import type { Editor } from '../types.ts';
import { isInheritedStyle } from './isInheritedStyle.ts';

/**
 * Chromium copies the whole look of a text along. Removes what the text has anyway at the place where
 * it is pasted.
 */
export function removeAmbientStyles(pasted: HTMLElement, editor: Editor): void {
  const { startContainer } = editor.selection.getRange();
  const parent = domHelper.findParent(startContainer, null, true) ?? editor.getBody();
  const styleInLine = getComputedStyleOf(parent);
  const styleOfLines = getComputedStyleOf(editor.getBody());
  for (const element of domUtils.find(pasted, '> [style]', true)) {
    // A block becomes a line of its own and is measured against the body, inline text against the
    // parent at the caret.
    const around = domHelper.isBlockElm(element) ? styleOfLines : styleInLine;
    // Copied first, because removeProperty shortens the live list and the loop would skip names.
    for (const name of [...element.style]) {
      const value = element.style.getPropertyValue(name);
      const isAmbient = isInheritedStyle(name)
        ? value === around.getPropertyValue(name)
        : isDefault(element, name, value);
      if (isAmbient) element.style.removeProperty(name);
    }
    if (element.style.length > 0) continue;
    element.removeAttribute('style');
    if (element.matches('span') && element.attributes.length === 0) domUtils.remove(element, true);
  }
}

function isDefault(element: HTMLElement, name: string, value: string): boolean {
  return (
    value === 'initial' ||
    /^(?:orphans|widows|-webkit-text-stroke-width)$/.test(name) ||
    (name === 'float' && value === 'none') ||
    (name === 'display' && value === 'inline' && !domHelper.isBlockElm(element)) ||
    // That of the page behind the text.
    (name === 'background-color' && value === 'rgb(255, 255, 255)')
  );
}
