import { ok } from 'corvane-err-utils';
import { requestEndpoints } from 'corvane-interface';
import type { BigAttachmentExpiry } from '../../contracts/attachmentRequests.ts';
import type { AttachmentEntry } from '../../records/mailRecords.ts';
import { escapeIllegalCharacters } from '../calls/fillPath.ts';
import { requestInChunks } from '../calls/requestInChunks.ts';
import { fillDownloadUrls } from '../downloadUrls.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** Listing attachments, and adding them to drafts. */
export const createAttachmentRoutes: RouteFamily = ({ call, sendBatch, apiOrigin }) => ({
  async MailQueryAttachmentList(parameters) {
    const response = await call<{ attachList?: AttachmentEntry[] }>(
      requestEndpoints.MailQueryAttachmentList,
      parameters,
    );
    if (response.isOk()) fillDownloadUrls(response.value.attachList, apiOrigin);
    return response;
  },

  async BatchGetBigAttachItem({ bigAttachIds }) {
    const { method, path } = requestEndpoints.BatchGetBigAttachItem;
    const items = await requestInChunks(bigAttachIds, async (ids) => {
      const requests = ids.map((id) => ({
        method,
        url: `${path}?attachmentId=${encodeURIComponent(id)}`,
      }));
      const responses = await sendBatch('v2/$batch', requests);
      if (responses.isErr()) return responses;
      const found = ids.flatMap((bigAttachId, index): BigAttachmentExpiry[] => {
        const response = responses.value[index];
        if (!response?.isOk() || !response.value) return [];
        const { expiresInSeconds, neverExpires } = response.value as Partial<BigAttachmentExpiry>;
        return [{ bigAttachId, expiresInSeconds, neverExpires }];
      });
      return ok(found);
    });
    return items.applyOnOk((all) => ({ items: all }));
  },

  async AppendAttachmentsFromResourceUrl({ email, draftStableMimeId, attachmentInfo }) {
    const { downloadUrl: url, requestHeaders: headers, name, clientId } = attachmentInfo;
    const response = await call<{ data?: unknown }>(
      requestEndpoints.AppendAttachmentsFromResourceUrl,
      { externalResource: { url, headers }, attachment: { name, contentId: clientId } },
      { ids: { email, draftStableMimeId }, escapeId: escapeIllegalCharacters },
    );
    return response.applyOnOk(({ data }) => data);
  },

  AppendMailAsAttachment: ({ draftStableMimeId, name, contentId, ...reference }) =>
    call(
      requestEndpoints.AppendMailAsAttachment,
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
