import { ok } from 'corvane-err-utils';
import { requestEndpoints } from 'corvane-interface';
import type { BigAttachmentExpiry } from '../../contracts/attachmentRequests.ts';
import type { AttachmentEntry } from '../../records/mailRecords.ts';
import { askInSlices } from '../calls/askInSlices.ts';
import { escapeIllegalCharacters } from '../calls/fillPath.ts';
import { fillDownloadUrls } from '../downloadUrls.ts';
import type { RouteFamily } from './RouteFamily.ts';

/** Listing attachments, and adding them to drafts. */
export const createAttachmentRoutes: RouteFamily = ({ call, sendBatch, apiOrigin }) => ({
  async MailQueryAttachmentList(parameters) {
    const answer = await call<{ attachList?: AttachmentEntry[] }>(
      requestEndpoints.MailQueryAttachmentList,
      parameters,
    );
    if (answer.isOk()) fillDownloadUrls(answer.value.attachList, apiOrigin);
    return answer;
  },

  async BatchGetBigAttachItem({ bigAttachIds }) {
    const { method, path } = requestEndpoints.BatchGetBigAttachItem;
    const items = await askInSlices(bigAttachIds, async (ids) => {
      const requests = ids.map((id) => ({
        method,
        url: `${path}?attachmentId=${encodeURIComponent(id)}`,
      }));
      const answers = await sendBatch('v2/$batch', requests);
      if (answers.isErr()) return answers;
      const found = ids.flatMap((bigAttachId, index): BigAttachmentExpiry[] => {
        const answer = answers.value[index];
        if (!answer?.isOk() || !answer.value) return [];
        const { expiresInSeconds, neverExpires } = answer.value as Partial<BigAttachmentExpiry>;
        return [{ bigAttachId, expiresInSeconds, neverExpires }];
      });
      return ok(found);
    });
    return items.applyOnOk((all) => ({ items: all }));
  },

  async AppendAttachmentsFromResourceUrl({ email, draftStableMimeId, attachmentInfo }) {
    const { downloadUrl: url, requestHeaders: headers, name, clientId } = attachmentInfo;
    const answer = await call<{ data?: unknown }>(
      requestEndpoints.AppendAttachmentsFromResourceUrl,
      { externalResource: { url, headers }, attachment: { name, contentId: clientId } },
      { ids: { email, draftStableMimeId }, escapeId: escapeIllegalCharacters },
    );
    return answer.applyOnOk(({ data }) => data);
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
