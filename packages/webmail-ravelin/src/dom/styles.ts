export type StyleValue = string | number | null | undefined;

/** The computed value. Takes a hyphenated or a camel-case name. */
export function getStyle(element: Element, property: string): string {
  return getComputedStyleOf(element).getPropertyValue(hyphenate(property));
}

/** A number means pixels, unless the property has no unit. An empty value removes the property. */
export function setStyle(element: HTMLElement, property: string, value: StyleValue): void {
  const name = hyphenate(property);
  const hasUnit = typeof value === 'number' && !unitlessProperties.has(name);
  element.style.setProperty(name, hasUnit ? `${value}px` : String(value ?? ''));
}

export function setStyles(element: HTMLElement, styles: Record<string, StyleValue>): void {
  for (const [property, value] of Object.entries(styles)) setStyle(element, property, value);
}

/** With `byVisibility`, the element keeps its place in the layout. */
export function show(
  element: HTMLElement | null | undefined,
  byVisibility?: boolean | 0 | 1,
): void {
  if (!element) return;
  if (byVisibility) {
    element.style.visibility = '';
    return;
  }
  element.style.display = '';
  // A style sheet hides it.
  if (!isShown(element)) element.style.display = 'block';
}

export function hide(
  element: HTMLElement | null | undefined,
  byVisibility?: boolean | 0 | 1,
): void {
  if (!element) return;
  if (byVisibility) element.style.visibility = 'hidden';
  else element.style.display = 'none';
}

export function isShown(element: HTMLElement): boolean {
  return element.style.display !== 'none' && getStyle(element, 'display') !== 'none';
}

/** Converts absolute lengths, such as `12pt`. Returns anything else unchanged. */
export function transUnitToPx(length: string): string {
  try {
    const { value } = CSSNumericValue.parse(length).to('px');
    return `${Number(value.toFixed(3))}px`;
  } catch {
    return length;
  }
}

/** The standard value for what engines compute, such as `-webkit-center` or `start`. */
export function transTextAlign(textAlign: string): string {
  const value = textAlign.replace('-webkit-', '');
  return { start: 'left', auto: 'left', end: 'right' }[value] ?? value;
}

export function getComputedStyleOf(element: Element): CSSStyleDeclaration {
  return (element.ownerDocument.defaultView ?? window).getComputedStyle(element);
}

export function hyphenate(property: string): string {
  return property.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`);
}

const unitlessProperties = new Set([
  'flex',
  'flex-grow',
  'flex-shrink',
  'font-weight',
  'line-height',
  'opacity',
  'order',
  'z-index',
  'zoom',
]);
