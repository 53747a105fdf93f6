import { ok } from 'corvane-err-utils';
import { useEffect } from 'react';
import { useCoreSDK, useFeatureSet, useShowError } from '#web/hooks/index.ts';
import { createCopyEditorImages, createEditorClipboardClient } from '#web/modules/editor/index.ts';
import { hideOwnPictures } from '#web/utils/dragPictures.ts';

/**
 * Copies a selection with the account's own images through the host. The page may show those images
 * but not read their pixels, and their URLs mean nothing to other applications.
 */
export function useHostImageCopy(root: HTMLElement | undefined): void {
  const { isEmbeddedAttachmentSrc } = useCoreSDK().attachmentResourceAccessor;
  const { editorClipboard } = useFeatureSet();
  const showError = useShowError();

  useEffect(() => {
    const frame = root?.ownerDocument.defaultView;
    frame?.addEventListener('dragstart', hideOwnPictures);
    return () => frame?.removeEventListener('dragstart', hideOwnPictures);
  }, [root]);

  useEffect(() => {
    if (!root || !editorClipboard) return;
    const host = createEditorClipboardClient(editorClipboard);
    const copy = createCopyEditorImages({
      ...host,
      readImage: async (src) => (isEmbeddedAttachmentSrc(src) ? host.readImage(src) : ok(src)),
    });

    const handleCopy = async (event: ClipboardEvent) => {
      const selection = root.ownerDocument.getSelection();
      if (event.defaultPrevented || selection?.rangeCount !== 1) return;
      // Inert, so that the copies of the images don't load.
      const content = document.implementation.createHTMLDocument().body;
      content.append(selection.getRangeAt(0).cloneContents());
      const images = [...content.querySelectorAll('img')];
      if (!images.some(({ src }) => isEmbeddedAttachmentSrc(src))) return;

      event.preventDefault();
      const result = await copy({
        selection: content,
        root,
        text: selection.toString(),
        action: 'copy',
        isCurrent: () => true,
        writeSync: () => false,
      });
      if (result.isErr()) showError(result.value, 'editor.rooster.image.copyFailed');
    };
    root.addEventListener('copy', handleCopy);
    return () => root.removeEventListener('copy', handleCopy);
  }, [root, editorClipboard, isEmbeddedAttachmentSrc, showError]);
}
