/*
 * Loads the bytes behind an image's `src` and finds the file extension for its type, for images
 * that are to be stored as attachments.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

const extensions = new Map([
  ['image/jpeg', 'jpg'],
  ['image/jpg', 'jpg'],
  ['image/png', 'png'],
  ['image/gif', 'gif'],
  ['image/webp', 'webp'],
  ['image/svg+xml', 'svg'],
  ['image/bmp', 'bmp'],
  ['image/tiff', 'tiff'],
  ['image/ico', 'ico'],
  ['image/x-icon', 'ico'],
]);

/** Empty for an unknown type. */
export function getImageExtension(image: Blob): string {
  // Parameters are cut off before the lookup: `image/png;charset=utf-8` gives `png`.
  return extensions.get(image.type.split(';')[0] ?? '') ?? '';
}

/** Also decodes data URLs, whether they hold Base64 or percent-encoded text. */
export async function getImageBytes(src: string): Promise<EitherResult<Blob>> {
  try {
    const response = await fetch(src);
    // `fetch` also resolves for a status such as 404, whose error page would otherwise pass as the
    // image.
    if (!response.ok) throw new Error('Image load failed');
    return ok(await response.blob());
  } catch (cause) {
    console.error('getImageBytes error:', cause);
    const code = GlobalErrCode.MAIL_TEMPLATE_UPLOAD_ATTACHMENTS_IMAGE_FORMAT_CONVERT_FAILED;
    return err({ code, reason: 'Image format convert failed', cause });
  }
}
