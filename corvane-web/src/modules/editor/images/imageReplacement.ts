import type { EditorContext } from '../core/editorContext.ts';
import type { UploadImage } from '../types.ts';
import { replaceImageSource } from './imageOperations.ts';
import { preloadImage } from './preloadImage.ts';

/** The element is rebuilt with its paragraph; the id that selecting gave it finds the new one. */
function findLiveImage(root: HTMLElement, target: HTMLImageElement) {
  if (root.contains(target)) return target;
  return target.id ? root.querySelector<HTMLImageElement>(`img#${CSS.escape(target.id)}`) : null;
}

async function uploadReplacement(file: File, uploadImage: UploadImage, doc: Document) {
  // The uploader reports its own failures.
  const url = await Promise.try(uploadImage, file).catch(() => undefined);
  return url ? { url, size: await preloadImage(url, doc) } : undefined;
}

/** Replaces an image of the body by an uploaded file, one at a time. */
export function createImageReplacement(context: EditorContext) {
  const { editor, root, composition } = context;
  let pending: PromiseWithResolvers<void> | undefined;

  /** Also drops the result of a replacement that is still running. */
  function finish() {
    pending?.resolve();
    pending = undefined;
  }

  async function start(target: HTMLImageElement, file: File) {
    const { uploadImage } = context.getProps();
    if (!uploadImage || pending) return;
    const job = Promise.withResolvers<void>();
    pending = job;
    context.uploads.add(job.promise);
    const originalSrc = target.getAttribute('src');
    const uploaded = await uploadReplacement(file, uploadImage, root.ownerDocument);

    await composition.whenIdle(() => {
      const image = findLiveImage(root, target);
      if (pending !== job || !uploaded || image?.getAttribute('src') !== originalSrc) return;
      if (uploaded.size.isErr())
        return context.showError('editor.rooster.image.unreadable', file.name);
      // Read only now, so that a resize during the upload wins.
      const width = image.getBoundingClientRect().width || image.width;
      if (width) replaceImageSource(editor, image, uploaded.url, width, uploaded.size.value);
    });
    if (pending === job) finish();
  }

  return { start, finish };
}
