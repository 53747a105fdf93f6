import { direct, gatewayGet, gatewayPost, webmail } from './endpoint.ts';

/** Attachments, uploads and download URLs. */
export const attachmentEndpoints = {
  AppendAttachmentsFromResourceUrl: gatewayPost(
    'v2/users/{email}/messages/{draftStableMimeId}/attachments/createFromExternalResource',
  ),
  AppendMailAsAttachment: gatewayPost('v2/me/messages/{draftStableMimeId}/attachments'),
  AttachmentCreateFile: direct('GET', 'attachment/gcreatefile'),
  AttachmentQueryAttachmentList: gatewayPost('v2/attachments/search'),
  AttachmentSaveToNetDrive: direct('POST', 'attachment/save2ndx'),
  AttachmentUploadChunk: direct('POST', 'attachment/gupload'),
  BatchGetBigAttachItem: gatewayGet('v2/bigAttachments/getById'),
  GetBigAttachmentDirectDownloadUrl: direct('GET', 'attachment/gdown'),
  GetCalendarEventAttachmentDownloadUrl: gatewayGet(
    'v2/users/{email}/calendars/{calendarId}/events/{eventId}/attachments/{attachmentId}/$location',
  ),
  GetMailAttachmentDownloadUrl: gatewayGet(
    'v2/me/messages/{stableMimeId}/attachments/{attachmentId}/$location',
  ),
  MailGetConfidentialAttachmentDownloadUrl: gatewayPost(
    'v2/users/{ownerEmail}/mail/{ownerMailId}/attachments/{attachmentId}/createConfidentAttachmentDownloadSession',
  ),
  MailQueryAttachmentList: webmail('mail/queryAttachmentList'),
};
