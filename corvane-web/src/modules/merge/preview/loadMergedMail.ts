/*
 * Requests the merged mail of one row and swaps the `cid:` sources of its inline images for URLs
 * that can be loaded. A failed request is returned as it came, while a failed image travels along
 * with a successful result.
 */
import { ok } from 'corvane-err-utils';
import type { RequestParameters } from 'corvane-request-routes';
import type { CoreSDK } from '#web/hooks/index.ts';
import { replaceMailbodyCidSrcToUrl } from '#web/utils/replaceMailbodyCidSrcToUrl.ts';

/** One recipient's mail. If an inline image has no URL, the body is left as it is. */
export async function loadMergedMail(
  { requestClient, attachmentResourceAccessor }: CoreSDK,
  request: RequestParameters<'MailMergePreview'>,
) {
  const response = await requestClient.request('MailMergePreview', request);
  if (response.isErr()) return response;
  const { subject, bodyHtml: html = '', attachments = [], resourceList = [] } = response.value;

  // Keyed by attachment id, the one thing the URL callback is given.
  const imagesById = new Map(resourceList.map((image) => [image.attachmentId, image]));
  const { mailBodyWithUrl, errors } = await replaceMailbodyCidSrcToUrl({
    mailBody: html,
    cidAttachmentIdMap: new Map(resourceList.map((one) => [one.contentId ?? '', one.attachmentId])),
    async getAttachmentDownloadUrl(attachmentId) {
      const image = imagesById.get(attachmentId);
      return image ? attachmentResourceAccessor.getAccessibleUrl(image) : ok('');
    },
  });
  // One error is enough to give up all replaced sources, and the first is the one reported.
  const [imageError] = errors;
  return ok({ subject, body: imageError ? html : mailBodyWithUrl, attachments, imageError });
}
