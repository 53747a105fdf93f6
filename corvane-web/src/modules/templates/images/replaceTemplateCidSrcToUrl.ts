/*
 * Turns the `cid:` references in a template's body into download URLs and remembers which URL
 * stands for which content id. The attachments are listed first: those with a content id are
 * candidates for the body, the others are returned as `files`. The recorded pairs let a later save
 * put the ids back without uploading those images again.
 */
import type { TemplateSDK } from 'corvane-core-sdk';
import { replaceMailbodyCidSrcToUrl } from '#web/utils/replaceMailbodyCidSrcToUrl.ts';

/** Kept beside the HTML: an image that the user replaces gets a new URL, and loses its content id. */
export interface InlineAttachments {
  templateDraftId: string;
  cidBySrc: ReadonlyMap<string, string>;
}

/** Makes a template's images loadable. `files` are its other attachments. */
export async function replaceTemplateCidSrcToUrl(params: {
  templateId: string;
  mailBody: string;
  templateSDK: TemplateSDK;
  apiOrigin: string;
}) {
  const { templateId: id, mailBody, templateSDK, apiOrigin } = params;
  const listed = await templateSDK.getTemplateAttachments({ id });
  // A failed listing doesn't stop the work: the body is still processed, without attachments, and
  // the failure comes first in `errors`.
  const attachments = listed.isOk() ? listed.value : [];
  const images = attachments.flatMap(({ id, contentId }) => (contentId ? { id, contentId } : []));
  const cidBySrc = new Map<string, string>();

  const { mailBodyWithUrl, errors } = await replaceMailbodyCidSrcToUrl({
    mailBody,
    cidAttachmentIdMap: new Map(images.map((image) => [image.contentId, image.id])),
    async getAttachmentDownloadUrl(attachmentId) {
      const path = await templateSDK.getTemplateAttachmentDownloadUrl({ id, attachmentId });
      const contentId = images.find((image) => image.id === attachmentId)?.contentId;
      return path.applyOnOk((location) => {
        // The parsed `href` is used both in the body and as the key, since saving looks images up
        // by their parsed URL.
        const { href } = new URL(apiOrigin + location);
        if (contentId) cidBySrc.set(href, contentId);
        return href;
      });
    },
  });
  const inlineAttachments: InlineAttachments | undefined =
    cidBySrc.size > 0 ? { templateDraftId: id, cidBySrc } : undefined;
  return {
    errors: listed.isErr() ? [listed.value, ...errors] : errors,
    mailBodyWithUrl,
    inlineAttachments,
    files: attachments.filter(({ contentId }) => !contentId),
  };
}

export type TemplateFiles = Awaited<ReturnType<typeof replaceTemplateCidSrcToUrl>>['files'];
