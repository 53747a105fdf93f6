/*
 * Reads and sets the selection for an editor root. The getters return the selection's own range,
 * not a copy, or nothing if it starts outside the root; `restoreSelection` updates the page first
 * and then the editor.
 */
import type { IEditor } from 'roosterjs-content-model-types';

/** Returns the selection if it starts in the editor. */
export function getSelectionRange(root: HTMLElement): Range | undefined {
  const selection = root.ownerDocument.getSelection();
  if (selection?.rangeCount !== 1) return undefined;
  const range = selection.getRangeAt(0);
  const { startContainer } = range;
  // Only the start is tested, so the end may lie outside the root unless the range is collapsed.
  const element = startContainer instanceof Element ? startContainer : startContainer.parentElement;
  return element && root.contains(element) ? range : undefined;
}

export function getCollapsedSelectionRange(root: HTMLElement): Range | undefined {
  const range = getSelectionRange(root);
  return range?.collapsed ? range : undefined;
}

/** Returns whether both the page and the editor have taken the selection. */
export function restoreSelection(editor: IEditor, range: Range): boolean {
  const selection = range.startContainer.ownerDocument?.getSelection();
  if (!selection) return false;
  try {
    // Browsers ignore `addRange` while another range is selected, so the old one has to go first.
    selection.removeAllRanges();
    selection.addRange(range);
    editor.setDOMSelection({ type: 'range', range, isReverted: false });
    return true;
  } catch {
    return false;
  }
}
