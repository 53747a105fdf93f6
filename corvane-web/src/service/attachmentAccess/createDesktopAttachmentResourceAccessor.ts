import { resolveEditorAttachmentUrl } from 'corvane-core-sdk';
import { ok } from 'corvane-err-utils';
import {
  buildDownloadAttachmentSchemeUri,
  mailAttachmentDownloadProtocol,
  parseDownloadAttachmentSchemeUri,
  signatureField,
} from '#common/customProtocol/index.ts';
import type { AttachmentResourceAccessor } from './AttachmentResourceAccessor.ts';

/** Loads everything through the main process, so no URL in a mail ever gets the access token. */
export function createDesktopAttachmentResourceAccessor({
  accountId,
  apiOrigin,
  signUri,
}: {
  accountId: string;
  apiOrigin: string;
  signUri(uri: string): Promise<string>;
}): AttachmentResourceAccessor {
  const isSchemeUri = (src: string) => src.startsWith(mailAttachmentDownloadProtocol);

  function toSchemeUri(src: string): string {
    const query = resolveEditorAttachmentUrl(src, apiOrigin)?.searchParams;
    return buildDownloadAttachmentSchemeUri({
      accountId,
      mailId: query?.get('m') ?? '',
      attachmentId: query?.get('f') ?? '',
      name: query?.get('n') || 'image',
      signature: query?.get(signatureField) ?? undefined,
    });
  }

  return {
    async getAccessibleUrl({ objectId, attachmentId, fileName: name, clientExtraInfo }) {
      // The files of a received confidential mail lie with its sender; the user's own copy opens them.
      const mailId = clientExtraInfo?.confidentialityDelegate?.mailId ?? objectId;
      const file = { accountId, mailId, attachmentId, name };
      return ok(await signUri(buildDownloadAttachmentSchemeUri(file)));
    },
    isEmbeddedAttachmentSrc: (src) =>
      isSchemeUri(src) || Boolean(resolveEditorAttachmentUrl(src, apiOrigin)),
    async getAccessibleUrlFromEmbeddedAttachmentSrc({ src }) {
      const uri = isSchemeUri(src) ? src : toSchemeUri(src);
      return parseDownloadAttachmentSchemeUri(uri).applyOnOk(() => uri);
    },
  };
}
