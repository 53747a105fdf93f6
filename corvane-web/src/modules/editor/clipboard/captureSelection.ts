import type { DOMSelection, IEditor } from 'roosterjs-content-model-types';

/** A range is live, so its boundaries are read out. */
function identify(selection: DOMSelection | null): unknown[] {
  switch (selection?.type) {
    case 'range': {
      const { startContainer, startOffset, endContainer, endOffset } = selection.range;
      return ['range', startContainer, startOffset, endContainer, endOffset];
    }
    case 'table': {
      const { table, firstRow, lastRow, firstColumn, lastColumn } = selection;
      return ['table', table, firstRow, lastRow, firstColumn, lastColumn];
    }
    case 'image':
      return ['image', selection.image];
    default:
      return [];
  }
}

/** Returns a test of whether the editor still has the selection that it has now. */
export function captureSelection(editor: IEditor): () => boolean {
  const captured = identify(editor.getDOMSelection());
  return () => {
    const current = identify(editor.getDOMSelection());
    return captured.length > 0 && captured.every((value, index) => value === current[index]);
  };
}

/** Returns a test of whether body and selection are unchanged, for a paste that arrives later. */
export function captureClipboardTarget(editor: IEditor, root: HTMLElement): () => boolean {
  const html = root.innerHTML;
  const hasSameSelection = captureSelection(editor);
  return () =>
    !editor.isDisposed() && root.isConnected && root.innerHTML === html && hasSameSelection();
}
