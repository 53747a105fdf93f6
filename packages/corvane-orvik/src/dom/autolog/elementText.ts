/**
 * Finds the text that a record gives for an element. `getText` takes the first element that yields
 * any, reading it without its badges. For fields that are typed into, a label, placeholder or
 * title stands in for the value, while the value of a button is its caption and may be used.
 */
const buttonTypes: ReadonlySet<string> = new Set([
  'button',
  'submit',
  'reset',
  'image',
  'checkbox',
  'radio',
]);
const editable = 'input, textarea, select, [contenteditable]:not([contenteditable="false"])';
const maximumLength = 100;

/**
 * An input with a missing or unknown type reports 'text' here and so counts as a field.
 */
const isField = (element: Element): element is HTMLInputElement | HTMLTextAreaElement =>
  element instanceof HTMLTextAreaElement ||
  (element instanceof HTMLInputElement && !buttonTypes.has(element.type.trim().toLowerCase()));

/** What an element shows. Nothing that a user can type into gives its content. */
export function getInnerText(element: Element): string {
  if (isField(element)) {
    const [label] = element.labels ?? [];
    return label?.textContent || element.placeholder || element.title;
  }
  if (!(element instanceof HTMLElement)) return element.textContent;
  // One editable descendant is enough to give up the whole text, because `textContent` would
  // include what it holds.
  if (element.isContentEditable || element.querySelector(editable)) return element.title;
  if (element instanceof HTMLInputElement) return element.value || element.title;
  return element.textContent || element.title;
}

/** The element without the badges in it. */
export function removeBadge(element: Element): Element {
  if (!element.querySelector('.badge')) return element;
  // Badges are removed from a copy, so the page itself stays unchanged.
  const copy = element.cloneNode(true) as Element;
  for (const badge of copy.querySelectorAll('.badge')) badge.remove();
  return copy;
}

export function getText(elements: Element | readonly Element[]): string {
  for (const element of [elements].flat() as Element[]) {
    const text = getInnerText(element) && getInnerText(removeBadge(element));
    // The cut comes last, so removed characters and collapsed spaces don't use up the 100.
    if (text) return text.replace(/[|^]/g, '').replace(/\s+/g, ' ').trim().slice(0, maximumLength);
  }
  return '';
}
