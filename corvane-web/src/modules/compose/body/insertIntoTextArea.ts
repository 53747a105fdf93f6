import { isComposingText, isTextField } from '#web/utils/index.ts';

/** Writes where a field has the focus, which none of its listeners gets to notice. */
function withFocus(field: HTMLElement, write: () => void): boolean {
  const { activeElement: focused } = document;
  const quiet = new AbortController();
  for (const type of ['focus', 'blur', 'focusin', 'focusout']) {
    const stop = (event: Event) => event.stopImmediatePropagation();
    window.addEventListener(type, stop, { capture: true, signal: quiet.signal });
  }
  field.focus({ preventScroll: true });
  const hasFocus = document.activeElement === field;
  if (hasFocus) write();
  if (focused instanceof HTMLElement && focused !== document.body) {
    focused.focus({ preventScroll: true });
    // Otherwise, what is typed next could go to where the selection still is.
    if (focused instanceof HTMLInputElement && focused.selectionStart !== null) {
      const { selectionStart, selectionEnd, selectionDirection } = focused;
      focused.setSelectionRange(selectionStart, selectionEnd, selectionDirection ?? undefined);
    }
  } else field.blur();
  quiet.abort();
  return hasFocus;
}

/**
 * Inserts text in a step that can be undone. Leaves the caret, the focus and what is in view alone. False
 * while that isn't possible: the field is hidden, or an input method is writing a character.
 */
export function insertIntoTextArea(
  area: HTMLTextAreaElement,
  text: string,
  offset: number,
): boolean {
  function insert() {
    const { selectionStart, selectionEnd, selectionDirection } = area;
    const move = (place: number) => (place > offset ? place + text.length : place);
    const scrolled: [Element, number][] = [];
    for (let each: Element | null = area; each; each = each.parentElement) {
      scrolled.push([each, each.scrollTop]);
    }
    area.setSelectionRange(offset, offset);
    document.execCommand('insertText', false, text);
    area.setSelectionRange(move(selectionStart), move(selectionEnd), selectionDirection);
    for (const [element, top] of scrolled) element.scrollTop = top;
  }

  if (isComposingText()) return false;
  const { activeElement: focused } = document;
  if (focused === area) {
    insert();
    return true;
  }
  const isEditor = isTextField(focused) && !focused.matches('input, textarea');
  return !isEditor && withFocus(area, insert);
}
