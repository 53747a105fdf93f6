import type { KeyboardEvent } from 'react';

/** Whether Tab is about to lead on. */
export function isTabForward(event: KeyboardEvent): boolean {
  const { key, shiftKey, ctrlKey, altKey, metaKey, defaultPrevented, nativeEvent } = event;
  if (key !== 'Tab' || shiftKey || ctrlKey || altKey || metaKey || defaultPrevented) return false;
  // An input method takes the key to choose from what it suggests.
  return !nativeEvent.isComposing;
}

/** Matches what takes text now. */
const writable = ':read-write';

const isBehind = (element: Element, other: Element) =>
  Boolean(other.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING);

/** The text field behind an element of the form. */
export const findNextField = (form: Element, element: Element) =>
  [...form.querySelectorAll<HTMLElement>(writable)].find((field) => isBehind(field, element));

/**
 * For the `onKeyDown` of a text field's row. Tab in the field leads past the row's buttons, which would
 * take the next words, and be pressed by a space. Shift+Tab leads back to them.
 */
export function skipButtons(event: KeyboardEvent<HTMLElement>): void {
  const { currentTarget: row, target } = event;
  if (!isTabForward(event) || !(target instanceof Element) || !row.contains(target)) return;
  if (!target.matches(writable)) return;
  const buttons = [...row.querySelectorAll<HTMLElement>('button:enabled')];
  // The browser moves on from the last one.
  buttons.findLast((button) => isBehind(button, target))?.focus();
}

/**
 * For the `onKeyDownCapture` of a form. A letter typed on one of its buttons, check boxes or closed lists
 * goes to the next text field, as users who type on after Tab mean it. `focusText` leads to the text below
 * the form.
 */
export function typeInNextField(event: KeyboardEvent<HTMLElement>, focusText: () => void): void {
  const { key, ctrlKey, altKey, metaKey, currentTarget: form, target } = event;
  if (!/^[^ ]$/u.test(key) || ctrlKey || altKey || metaKey) return;
  // Menus and dialogs of the form pass their events on to it, too.
  if (!(target instanceof Element) || !form.contains(target)) return;
  // The tags of recipients have their own keys, and a letter typed on an open list is meant for that.
  if (!target.matches('button, input:read-only') || target.ariaExpanded === 'true') return;
  // A closed list would open, and stay open above the text.
  event.stopPropagation();
  const next = findNextField(form, target);
  // The browser then writes the letter there.
  if (next) next.focus();
  else focusText();
}
