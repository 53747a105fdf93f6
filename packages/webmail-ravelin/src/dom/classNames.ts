/**
 * Wraps classList in small helpers, where adding and removing accept several names separated by
 * spaces, while testing and toggling take a single name.
 */
export function hasClass(element: Element, name: string): boolean {
  return element.classList.contains(name);
}

/** Takes several names too, separated by spaces. */
export function addClass(element: Element, names: string): void {
  element.classList.add(...split(names));
}

export function removeClass(element: Element, names: string): void {
  element.classList.remove(...split(names));
}

export function toggleClass(element: Element, name: string): void {
  element.classList.toggle(name);
}

export function replaceClass(element: Element, removed?: string, added?: string): void {
  // Removal comes first, so a name given in both arguments ends up present.
  if (removed) removeClass(element, removed);
  if (added) addClass(element, added);
}

/** Whether users can select the element's text. */
export function setSelectable(element: Element, isSelectable: boolean | 0 | 1): void {
  element.classList.toggle('e_unselectable', !isSelectable);
}

function split(names: string): string[] {
  // Empty parts are dropped because classList throws on an empty name: ' a  b ' gives just a and
  // b.
  return names.split(/\s+/).filter(Boolean);
}
