import type { EditorContext } from '../core/editorContext.ts';
import { isCopiedBitmap } from './isCopiedBitmap.ts';

/** The source of the change after which the host uploads pasted pictures. */
export const pastedPicturesSource = 'PastedPictures';

/**
 * Inserts copied pictures. The core would paste only the first, and read it before it does so: what is typed
 * meanwhile would stand in front of a large one.
 */
export function pastePictureFiles(
  { editor, root, signal, uploads }: EditorContext,
  insertFiles: (files: readonly File[], root: HTMLElement) => Promise<void>,
): void {
  async function insert(pictures: readonly File[]) {
    await insertFiles(pictures, root);
    if (signal.aborted) return;
    editor.triggerEvent('contentChanged', { source: pastedPicturesSource, skipUndo: true });
  }
  const onPaste = (event: ClipboardEvent) => {
    const { clipboardData } = event;
    // Office programs put pictures of a text beside it.
    if (!clipboardData || clipboardData.getData('text/plain')) return;
    const pictures = [...clipboardData.files].filter(({ type }) => type.startsWith('image/'));
    if (pictures.length === 0) return;
    event.preventDefault();
    event.stopPropagation();
    const originals = pictures.filter((file) => !isCopiedBitmap(file));
    uploads.add(insert(originals.length > 0 ? originals : pictures.slice(0, 1)));
  };
  root.addEventListener('paste', onPaste, { capture: true, signal });
}
