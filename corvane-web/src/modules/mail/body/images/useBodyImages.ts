import { PreviewOptionType, startDomImageSrcReplacer } from 'corvane-component';
import { useEffect, useState } from 'react';
import {
  type FilePreviewEntry,
  resolvePreviewTitle,
  useFilePreview,
} from '#web/components/filePreview/index.ts';
import { useCoreSDK } from '#web/hooks/index.ts';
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

  return { preview, download, previewNode };
}
