import { imgToDataUrl } from 'corvane-utils/dom';

/** Copies the selection with host-private images embedded; without any, the browser's copy runs. */
export function copyWithEmbeddedImages(
  event: ClipboardEvent,
  bodyDocument: Document,
  shouldReplace: (src: string) => boolean,
): void {
  const selection = bodyDocument.getSelection();
  if (!event.clipboardData || selection?.rangeCount !== 1 || selection.isCollapsed) return;
  const range = selection.getRangeAt(0);
  const content = range.cloneContents();
  const clones = content.querySelectorAll('img');
  if (clones.length === 0) return;

  // The clones aren't loaded, so the pixels come from the body's own images.
  const originals = [...bodyDocument.images].filter((image) => range.intersectsNode(image));
  let hasReplaced = false;
  for (const [index, clone] of clones.entries()) {
    const image = originals[index];
    if (!image?.complete || image.naturalWidth === 0 || !shouldReplace(image.src)) continue;
    const dataUrl = imgToDataUrl(image);
    if (!dataUrl) continue;
    clone.setAttribute('src', dataUrl);
    clone.removeAttribute('srcset');
    hasReplaced = true;
  }
  if (!hasReplaced) return;

  const holder = bodyDocument.createElement('div');
  holder.append(content);
  event.clipboardData.setData('text/html', holder.innerHTML);
  event.clipboardData.setData('text/plain', selection.toString());
  event.preventDefault();
}
