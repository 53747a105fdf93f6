import { writeFileToClipboard } from 'clipboard-manager';
import { PreviewOptionType, startDomImageSrcReplacer } from 'corvane-component';
import { ok } from 'corvane-err-utils';
import { useEffect, useState } from 'react';
import {
  type FilePreviewEntry,
  resolvePreviewTitle,
  useFilePreview,
} from '#web/components/filePreview/index.ts';
import { useCoreSDK, useFeatureSet, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { createEditorClipboardClient } from '#web/modules/editor/index.ts';
import type { WebmailHtmlRendererProps } from '../bodyProps.ts';
import { resolveBodyImageFileName } from './resolveBodyImageFileName.ts';

/** Spacers and tracking pixels are left out when the user steps through a mail's images. */
const minPreviewSize = 24;

/** Makes the account's own images in a rendered body load, and previews any image of it. */
export function useBodyImages(
  root: HTMLElement | undefined,
  { bodyImageDownloadControl, disableBodySelection }: WebmailHtmlRendererProps,
) {
  const { attachmentResourceAccessor: accessor, accountEndpoint } = useCoreSDK();
  const { editorClipboard } = useFeatureSet();
  const { t } = useTranslation();
  const { message } = useUserAgent();
  const { show, previewNode } = useFilePreview({
    disableSelectionAndContextMenu: disableBodySelection,
  });
  // A displayed URL may expire, so downloads start from the one that the mail has.
  const [writtenSources] = useState(() => new WeakMap<Element, string>());

  useEffect(() => {
    if (!root) return;
    return startDomImageSrcReplacer({
      root,
      id: `webmail-html-renderer-${Date.now()}`,
      async replacer({ src, img }) {
        if (!writtenSources.has(img)) writtenSources.set(img, src);
        if (!accessor.isEmbeddedAttachmentSrc(src)) return { url: src };
        const url = await accessor.getAccessibleUrlFromEmbeddedAttachmentSrc({ src });
        return url.isOk() ? { url: url.value } : { url: src, alt: 'data:null' };
      },
    });
  }, [root, accessor, writtenSources]);

  function toFile(image: HTMLImageElement) {
    const src = writtenSources.get(image) ?? image.src;
    const baseUrl = accountEndpoint.apiOrigin;
    return { src, fileName: resolveBodyImageFileName({ src, alt: image.alt, baseUrl }) };
  }

  const download =
    bodyImageDownloadControl &&
    ((image: HTMLImageElement) => bodyImageDownloadControl.onDownload(toFile(image)));

  /** The page may show a picture of a mail, but only the host reads it. */
  const copy =
    editorClipboard &&
    (async ({ src, alt }: HTMLImageElement) => {
      const { readImage } = createEditorClipboardClient(editorClipboard);
      const read = src.startsWith('data:') ? ok(src) : await readImage(src);
      try {
        if (read.isErr()) throw read.value;
        const html = Object.assign(document.createElement('img'), { src: read.value, alt });
        await writeFileToClipboard({ 'image/png': read.value, 'text/html': html.outerHTML });
        void message.success(t('common.copy.clipboard.success'));
      } catch (cause) {
        console.error('Could not copy a picture', cause);
        void message.error(t('common.copy.clipboard.error'));
      }
    });

  function toEntry(image: HTMLImageElement, index: number): FilePreviewEntry {
    const { fileName } = toFile(image);
    return {
      uniqueKey: `${index}`,
      title: resolvePreviewTitle(fileName),
      option: async () => ({ type: PreviewOptionType.Image, imageSrc: image.src, name: fileName }),
      onDownload: download && (() => download(image)),
    };
  }

  function preview(clicked: Element): void {
    const images = [...clicked.ownerDocument.images].filter(
      (image) =>
        image === clicked || Math.min(image.naturalWidth, image.naturalHeight) >= minPreviewSize,
    );
    const focusedKey = `${images.indexOf(clicked as HTMLImageElement)}`;
    show({ entries: images.map(toEntry), focusedKey });
  }

  return { preview, copy, download, previewNode };
}
