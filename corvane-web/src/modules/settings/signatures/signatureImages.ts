/*
 * Turns the account's own images in a signature's HTML into data URLs, and turns them back after
 * editing. `prepareSignatureSourceContent` supplies the reading and checking of one image, and
 * `resolveSignatureImages` applies it to the distinct sources in the HTML. The result carries the
 * new HTML with a map back to the stored URLs, which the caller keeps and hands to
 * `restoreSignatureImageSources`. Failures and cancellation are returned as error results, and one
 * failed image fails the whole conversion.
 */
import { type EitherResult, err, ok } from 'corvane-err-utils';
import type { CoreSDK } from '#web/hooks/index.ts';
import { readResourceAsDataUrl } from '#web/service/accountResources/index.ts';
import { isDownloadTempUrl } from '#web/service/attachmentAccess/buildDownloadTempUrl.ts';
import {
  resolveAccountEmbeddedAttachmentUrl,
  withoutCachedResponse,
} from '#web/service/attachmentAccess/tokenAccess.ts';

/** From each inlined data URL to the URL that the signature stores. */
export type ImageSources = Map<string, string>;

type Prepared = EitherResult<{ html: string; imageSources: ImageSources }>;

const readTimeoutMs = 30_000;
/**
 * Counts from the start of decoding, after the read has ended, so one image can take up to 30 s to
 * read and then 15 s to decode.
 */
const decodeTimeoutMs = 15_000;

const aborted = () =>
  err({ code: 'signature-conversion-aborted', reason: 'Signature conversion cancelled.' });

/** A template's content is inert: no image loads and no event handler runs. */
function parseImages(html: string) {
  const template = document.createElement('template');
  template.innerHTML = html;
  const images = [...template.content.querySelectorAll('img[src]')].map((element) => ({
    element,
    src: element.getAttribute('src') ?? '',
  }));
  return {
    sources: [...new Set(images.map(({ src }) => src))],
    /** Returns the very same string when no image is replaced. */
    replace(replacements: ReadonlyMap<string, string>) {
      const replaced = images.filter(({ src }) => replacements.has(src));
      for (const { element, src } of replaced)
        element.setAttribute('src', replacements.get(src) ?? src);
      // Serialising the template would normalise the markup, such as the case of tags and the
      // quotes of attributes, even where nothing was replaced.
      return replaced.length > 0 ? template.innerHTML : html;
    },
  };
}

export async function resolveSignatureImages({
  html,
  isEmbeddedAttachmentSrc,
  resolveImage,
}: {
  html: string;
  isEmbeddedAttachmentSrc: (src: string) => boolean;
  resolveImage: (src: string) => Promise<EitherResult<string>>;
}): Promise<Prepared> {
  const { sources, replace } = parseImages(html);
  const results = await Promise.all(
    sources
      .filter((src) => isEmbeddedAttachmentSrc(src))
      .map(async (src) => ({ src, result: await resolveImage(src) })),
  );
  // The two maps run in opposite directions: this one leads from the stored URL to the data URL,
  // `imageSources` from the data URL back.
  const exported = new Map<string, string>();
  const imageSources: ImageSources = new Map();
  for (const { src, result } of results) {
    // `Promise.all` keeps the order of the sources, so the error returned is that of the first
    // failing image in the HTML, not of the first to finish.
    if (result.isErr()) return result;
    exported.set(src, result.value);
    imageSources.set(result.value, src);
  }
  return ok({ html: replace(exported), imageSources });
}

export function restoreSignatureImageSources(html: string, imageSources: ImageSources): string {
  return imageSources.size === 0 ? html : parseImages(html).replace(imageSources);
}

/** A server can respond to an image request with a sign-in page. */
export function validateSignatureImage(
  dataUrl: string,
  signal: AbortSignal,
): Promise<EitherResult<undefined>> {
  // A signal that is already aborted fires no further event, so the listener below would wait for
  // nothing.
  if (signal.aborted) return Promise.resolve(aborted());
  return new Promise((resolve) => {
    const image = new Image();
    const cancel = () => finish(aborted());
    const fail = () =>
      finish(
        err({
          code: 'signature-image-decode-failed',
          reason: 'Signature resource cannot be decoded as an image.',
        }),
      );
    const timer = setTimeout(fail, decodeTimeoutMs);
    // Load, error, timeout and abort all end here. The handlers are detached before `src` is
    // removed, so that clearing the image cannot report a second outcome.
    function finish(result: EitherResult<undefined>) {
      clearTimeout(timer);
      signal.removeEventListener('abort', cancel);
      image.onload = null;
      image.onerror = null;
      image.removeAttribute('src');
      resolve(result);
    }
    signal.addEventListener('abort', cancel, { once: true });
    image.onerror = fail;
    image.onload = () =>
      image.naturalWidth > 0 && image.naturalHeight > 0 ? finish(ok()) : fail();
    image.src = dataUrl;
  });
}

/** Inlines the account's images, so that the source can be copied to another mail program. */
export function prepareSignatureSourceContent({
  html,
  apiOrigin,
  signal,
  readUpload,
  ...access
}: Pick<CoreSDK, 'attachmentResourceAccessor' | 'accessTokenManager' | 'serverAbility'> & {
  html: string;
  apiOrigin: string;
  signal: AbortSignal;
  /** For a host whose accessor finds only the attachments of mails. */
  readUpload?: (src: string) => Promise<EitherResult<string>>;
}): Promise<Prepared> {
  async function readImage(src: string): Promise<EitherResult<string>> {
    if (readUpload && isDownloadTempUrl(src, apiOrigin)) return readUpload(src);
    const url = await resolveAccountEmbeddedAttachmentUrl(src, {
      ...access,
      apiHostPrefix: apiOrigin,
    });
    if (url.isErr()) return url;
    // The signal is not passed to the step above, so a cancellation during it is noticed here,
    // before the read starts.
    if (signal.aborted) return aborted();
    return readResourceAsDataUrl(withoutCachedResponse(url.value, apiOrigin), {
      signal,
      timeoutMs: readTimeoutMs,
    });
  }

  async function resolveImage(src: string): Promise<EitherResult<string>> {
    const dataUrl = await readImage(src);
    if (dataUrl.isErr()) return dataUrl;
    // Validation yields no value of its own, so the data URL is put back into the successful
    // result.
    return (await validateSignatureImage(dataUrl.value, signal)).applyOnOk(() => dataUrl.value);
  }
  const { isEmbeddedAttachmentSrc } = access.attachmentResourceAccessor;
  return resolveSignatureImages({ html, isEmbeddedAttachmentSrc, resolveImage });
}
