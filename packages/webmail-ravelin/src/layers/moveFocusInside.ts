import * as domUtils from '../dom/domUtils.ts';

const focusable = 'input, textarea, button, select, iframe, a[href], [tabindex]';
const unordered = Number.MAX_SAFE_INTEGER;

/**
 * Moves the focus as Tab does, but round at the ends: outside the layer, Escape would no longer
 * close it.
 */
export function moveFocusInside(layerNode: HTMLElement, isBackwards: boolean): void {
  const stops = domUtils
    .find(layerNode, focusable, true)
    .filter((stop) => stop.offsetParent && stop.tabIndex >= 0 && !stop.matches(':disabled'))
    // As in the browser, those with an index of their own come first.
    .sort((one, other) => (one.tabIndex || unordered) - (other.tabIndex || unordered));
  // From here, the arrow keys lead to the items of a list.
  if (stops.length === 0 || domUtils.find(layerNode, '.e_list_item')) stops.push(layerNode);
  const index = stops.indexOf(document.activeElement as HTMLElement);
  const next = isBackwards ? stops.at(Math.max(index, 0) - 1) : stops[(index + 1) % stops.length];
  next?.focus();
  if (next instanceof HTMLInputElement) next.select();
}
