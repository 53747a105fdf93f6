import { blobToDataUrl } from 'corvane-utils/dom';
import { Deferred } from '../../deferred/Deferred.ts';
import * as domUtils from '../../dom/domUtils.ts';
import { hasLocalImage } from '../core/contentHelpers.ts';

/** What the clipboard has besides the HTML. */
export interface PastedPictures {
  rtf?: string;
  files?: readonly File[];
}

/**
 * Embeds the pictures that only this computer can load, such as those from a word processor's
 * temporary folder. Resolves to the number of those that had to be left out.
 */
export function embedLocalImages(
  body: HTMLElement,
  { rtf = '', files = [] }: PastedPictures = {},
): Deferred<number> {
  const images = domUtils.find(body, 'img', true).filter(hasLocalImage);
  if (images.length === 0) return Deferred.createResolvedDeferred(0);
  const pictures = readRtfPictures(rtf);
  const loading = images.map(async (image, index) => {
    const src = image.getAttribute('src') ?? '';
    image.removeAttribute('src');
    const url = src.startsWith('blob:')
      ? await loadBlob(src)
      : pictures.length === images.length
        ? pictures[index]
        : images.length === 1 && files[0] && (await toDataUrl(files[0]));
    if (url) image.setAttribute('src', url);
    else image.remove();
    return url ? 0 : 1;
  });
  return Deferred.when(Promise.all(loading)).then((missing) =>
    missing.reduce<number>((sum, count) => sum + count, 0),
  );
}

async function loadBlob(url: string): Promise<string | undefined> {
  try {
    const response = await fetch(url);
    return await toDataUrl(await response.blob());
  } catch {
    // Its page has been closed.
    return undefined;
  }
}

async function toDataUrl(blob: Blob): Promise<string | undefined> {
  const result = await blobToDataUrl(blob);
  return result.isOk() ? result.value : undefined;
}

/** The PNG and JPEG pictures of a rich text, in order. Undefined stands for another format. */
export function readRtfPictures(rtf: string): (string | undefined)[] {
  return rtf
    .split('{\\*\\shppict')
    .slice(1)
    .map((group) => {
      const type = /\\(png|jpeg)blip/.exec(group)?.[1];
      const digits = /(?:^|[\s}])([\da-f\s]{40,})\}/i.exec(group)?.[1]?.replace(/\s/g, '');
      if (!type || !digits || digits.length % 2 !== 0) return undefined;
      return `data:image/${type};base64,${Uint8Array.fromHex(digits).toBase64()}`;
    });
}
