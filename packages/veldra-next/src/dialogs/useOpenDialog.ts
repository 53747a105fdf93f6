import { type KeyboardEvent, type RefObject, type SyntheticEvent, useLayoutEffect } from 'react';

/**
 * Opens a dialog element for as long as it is mounted, and then returns the focus to where it was.
 * A modal one makes the rest of the page inert.
 */
export function useOpenDialog(dialog: RefObject<HTMLDialogElement | null>, isModal: boolean): void {
  useLayoutEffect(() => {
    const element = dialog.current;
    if (!element) return;
    // Escape is handled below: the browser would close the dialog whatever its owner says.
    element.closedBy = 'none';
    // Below a modal dialog, nobody could use this one.
    if (isModal || document.querySelector('dialog:modal')) element.showModal();
    else element.show();
    // The browser focuses the first button, which Enter would press, or an embedded frame.
    const field = element.querySelector<HTMLElement>('input, textarea, select');
    (field ?? element).focus();
    return () => element.close();
  }, [dialog, isModal]);
}

/** The properties of a dialog element that Escape closes by `onEscape`, if it is the topmost. */
export const getDialogProps = (onEscape?: () => void) => ({
  tabIndex: -1,
  onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'Escape' || event.nativeEvent.isComposing) return;
    event.stopPropagation();
    // Something inside, such as a list of suggestions, may have taken the key.
    if (!event.defaultPrevented) onEscape?.();
  },
  onMouseDown(event: SyntheticEvent) {
    // A press on the backdrop would take the focus out of the dialog.
    if (event.target === event.currentTarget) event.preventDefault();
  },
});
