import { requestEndpoints } from 'corvane-interface';
import { escapeIllegalCharacters } from '../calls/fillPath.ts';
import { fillDownloadUrls } from '../downloadUrls.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** Listing attachments, and adding them to drafts. */
export const createAttachmentRoutes: RouteFamily = ({ call, callBatch, apiOrigin }) => ({
  async MailQueryAttachmentList(parameters) {
    const response = await call('MailQueryAttachmentList', parameters);
    if (response.isOk()) fillDownloadUrls(response.value.attachList, apiOrigin);
    return response;
  },

  async BatchGetBigAttachItem({ bigAttachIds }) {
    const { path } = requestEndpoints.BatchGetBigAttachItem;
    const responses = await callBatch(
      'BatchGetBigAttachItem',
      bigAttachIds.map((id) => `${path}?attachmentId=${encodeURIComponent(id)}`),
    );
    return responses.applyOnOk((all) => ({
      items: bigAttachIds.flatMap((bigAttachId, index) => {
        const response = all[index];
        const { expiresInSeconds, neverExpires } = response?.isOk() ? response.value : {};
        const isKnown = expiresInSeconds !== undefined || neverExpires !== undefined;
        return isKnown ? [{ bigAttachId, expiresInSeconds, neverExpires }] : [];
      }),
    }));
  },

  async AppendAttachmentsFromResourceUrl({ email, draftStableMimeId, attachmentInfo }) {
    const { downloadUrl: url, requestHeaders: headers, name, clientId } = attachmentInfo;
    const response = await call(
      'AppendAttachmentsFromResourceUrl',
      { externalResource: { url, headers }, attachment: { name, contentId: clientId } },
      { ids: { email, draftStableMimeId }, escapeId: escapeIllegalCharacters },
    );
    return response.applyOnOk(({ data }) => data);
  },

  AppendMailAsAttachment: ({ draftStableMimeId, name, contentId, ...reference }) =>
    call(
      'AppendMailAsAttachment',
      {
        attachment: {
          name,
          contentId,
          referenceMessage: { email: reference.referenceMailEmail, id: reference.referenceMailId },
        },
      },
      { ids: { draftStableMimeId }, escapeId: escapeIllegalCharacters },
    ),
});
