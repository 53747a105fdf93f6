/** Text that is being edited can hold marks that a quoted mail has brought along. */
export const isEdited = (element: Element): boolean =>
  element instanceof HTMLElement && element.isContentEditable;
