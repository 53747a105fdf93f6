/** What has opened later stands behind it in the document. */
const isAbove = (element: Element | null, dialog: Element) =>
  element !== null && dialog.compareDocumentPosition(element) === Node.DOCUMENT_POSITION_FOLLOWING;

/**
 * The library focuses a dialog when its opening animation ends. This leaves the focus in a menu, a picker
 * or another dialog that has opened above it meanwhile.
 */
export function leaveFocusAbove(dialog: HTMLElement): void {
  dialog.focus = (options) => {
    if (!isAbove(document.activeElement, dialog)) {
      HTMLElement.prototype.focus.call(dialog, options);
    }
  };
}
