import { type EitherResult, err, ok } from 'corvane-err-utils';

export interface ImageSize {
  width: number;
  height: number;
}

const preloadTimeoutMs = 15_000;

/** Resolves to the natural size once the image is decoded, so that showing it does not flash. */
export function preloadImage(src: string, doc: Document): Promise<EitherResult<ImageSize>> {
  if (!doc.defaultView) {
    return Promise.resolve(
      err({ code: 'image-no-window', reason: 'Image has no browser context.' }),
    );
  }
  return new Promise((resolve) => {
    const image = doc.createElement('img');
    const settle = (failure?: string) => {
      clearTimeout(timer);
      image.onerror = null;
      const { naturalWidth: width, naturalHeight: height } = image;
      resolve(
        !failure && width > 0 && height > 0
          ? ok({ width, height })
          : err({
              code: failure ?? 'image-decode-failed',
              reason: 'Image is not ready to display.',
            }),
      );
    };
    const timer = setTimeout(settle, preloadTimeoutMs, 'image-load-timeout');
    image.onerror = () => settle('image-load-failed');
    image.src = src;
    image.decode().then(
      () => settle(),
      () => settle('image-decode-failed'),
    );
  });
}
