import type { AttachmentEntry, CalendarSDK, MailSDK } from 'corvane-core-sdk';
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { type EitherResult, err, GlobalErrCode } from 'corvane-err-utils';
import type { PreviewAttachmentSourceInfo } from '#web/service/tabs/index.ts';

export type PreviewAttachment = {
  attachment: AttachmentEntry;
  canDownload: boolean;
  canForward: boolean;
} & ({ type: 'mail'; mailId: string } | { type: 'event-detail'; folderId: string });

/** Resolves to undefined when the mail or the event has no such attachment. */
export async function loadPreviewAttachment(
  {
    mailSDK,
    calendarSDK,
  }: {
    mailSDK: Pick<MailSDK, 'getMailDetailAsync'>;
    calendarSDK: Pick<CalendarSDK, 'fetchCalendarEventDetailByEventId'>;
  },
  source: PreviewAttachmentSourceInfo,
): Promise<EitherResult<PreviewAttachment | undefined>> {
  if (source.type === 'mail') {
    const { type, mailId, attachmentId } = source;
    const mail = await mailSDK.getMailDetailAsync({ mailId });
    return mail.applyOnOk(({ attachList, confidentialityForSave, folderId }) => {
      const attachment = attachList.find((entry) => entry.attachmentId === attachmentId);
      const isAllowed = !confidentialityForSave?.operationForbidden;
      const canDownload = isAllowed && folderId !== SystemFolderIds.spam;
      return attachment && { type, attachment, mailId, canDownload, canForward: isAllowed };
    });
  }
  if (source.type === 'event-detail') {
    const { type, eventId, attachmentId } = source;
    const event = await calendarSDK.fetchCalendarEventDetailByEventId(eventId);
    return event.applyOnOk(({ attachList, folderId }) => {
      const attachment = attachList.find((entry) => entry.attachmentId === attachmentId);
      return attachment && { type, attachment, folderId, canDownload: true, canForward: true };
    });
  }
  return err({
    code:
      ('errorCode' in source && source.errorCode) || GlobalErrCode.PREVIEW_ATTACHMENT_INVALID_TYPE,
    reason: 'attachment info not found',
  });
}
