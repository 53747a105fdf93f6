import type { EditorContext } from '../core/editorContext.ts';
import { isCopiedBitmap } from './isCopiedBitmap.ts';

/** Inserts several copied picture files, of which the core would paste only the first. */
export function pastePictureFiles(
  { root, signal }: Pick<EditorContext, 'root' | 'signal'>,
  insertFiles: (files: readonly File[]) => void,
): void {
  const onPaste = (event: ClipboardEvent) => {
    const { clipboardData } = event;
    // Office programs put pictures of a text beside it.
    if (!clipboardData || clipboardData.getData('text/html') || clipboardData.getData('text/plain'))
      return;
    const files = [...clipboardData.files].filter(({ type }) => type.startsWith('image/'));
    const pictures = files.filter((file) => !isCopiedBitmap(file));
    if (pictures.length < 2) return;
    event.preventDefault();
    event.stopPropagation();
    insertFiles(pictures);
  };
  root.addEventListener('paste', onPaste, { capture: true, signal });
}
