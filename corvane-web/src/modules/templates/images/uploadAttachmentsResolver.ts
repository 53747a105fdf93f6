/*
 * Prepares a body for storing: each image that isn't a `cid:` reference or a link to another site
 * gets one. Known images are looked up by URL; the others are fetched, announced to the service
 * with a new content id, and sent to the upload URL it returns. Images are handled one after
 * another, and the first failure ends the whole run with its error.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { parseInertHtml } from 'corvane-utils/dom';
import type { CoreSDK } from '#web/hooks/index.ts';
import { getImageBytes, getImageExtension } from './readImage.ts';
import type { InlineAttachments } from './replaceTemplateCidSrcToUrl.ts';

interface Draft extends Pick<CoreSDK, 'templateSDK' | 'accessTokenManager'> {
  templateId: string;
  apiOrigin: string;
}

/**
 * Stores a body's images as attachments of a template draft, and resolves to the body that refers
 * to them by content id. Images on other sites stay links.
 */
export async function uploadAttachmentsResolver({
  content,
  inlineAttachments: known,
  ...draft
}: Draft & { content: string; inlineAttachments?: InlineAttachments }) {
  // Content ids belong to one draft's attachments. If the body was loaded from another draft, the
  // map starts empty and its images are uploaded into this one.
  const cidBySrc = new Map(known?.templateDraftId === draft.templateId ? known.cidBySrc : []);
  const { body } = parseInertHtml(content);
  for (const image of body.querySelectorAll('img[src]')) {
    const src = image.getAttribute('src');
    const url = src && URL.parse(src, draft.apiOrigin);
    if (!url || url.protocol === 'cid:') continue;
    // Own-server URLs go on from here, and so do schemes such as `data:` and `blob:`, which only
    // this browser can resolve.
    if (/^https?:$/.test(url.protocol) && url.origin !== draft.apiOrigin) continue;
    // An image that occurs twice is uploaded once; the second finds the id that the first has
    // stored.
    if (!cidBySrc.has(url.href)) {
      const contentId = await uploadImage(draft, url.href);
      if (contentId.isErr()) return contentId;
      cidBySrc.set(url.href, contentId.value);
    }
    image.setAttribute('src', `cid:${cidBySrc.get(url.href)}`);
  }
  return ok(body.innerHTML);
}

async function uploadImage(draft: Draft, src: string): Promise<EitherResult<string>> {
  const image = await getImageBytes(src);
  if (image.isErr()) return image;
  const contentId = crypto.randomUUID();
  const name = ['image', getImageExtension(image.value)].filter(Boolean).join('.');
  const uploadUrl = await draft.templateSDK.createUploadAttachmentSession({
    id: draft.templateId,
    attachment: { name, size: image.value.size, contentId },
  });
  if (uploadUrl.isErr()) return uploadUrl;
  // The content id is passed on only after the bytes have arrived, so the body never refers to a
  // failed upload.
  return (await putBytes(draft, uploadUrl.value, image.value)).applyOnOk(() => contentId);
}

async function putBytes(
  draft: Draft,
  uploadUrl: string,
  body: Blob,
): Promise<EitherResult<unknown>> {
  const token = await draft.accessTokenManager.getAccessToken();
  if (token.isErr()) return token;
  const reason = 'The image could not be uploaded.';
  try {
    const url = new URL(uploadUrl, draft.apiOrigin);
    // The service chooses the URL, but only the account's own server may see the token.
    const headers = new Headers();
    if (url.origin === draft.apiOrigin) headers.set('authorization', `Bearer ${token.value}`);
    const { ok: isStored, status } = await fetch(url, { method: 'PUT', headers, body });
    // A refusal keeps its status, as in `http:413`. A request without a response throws and ends
    // in the network error below.
    return isStored ? ok() : err({ code: `http:${status}`, reason, httpStatus: status });
  } catch (cause) {
    return err({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR, reason, cause });
  }
}
