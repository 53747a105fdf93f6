import {
  direct,
  gatewayGet,
  gatewayPost,
  inAnyOrder,
  read,
  repeatableWrite,
  webmail,
  write,
} from './endpoint.ts';

/** Attachments, uploads and download URLs. */
export const attachmentEndpoints = {
  AppendAttachmentsFromResourceUrl: write(
    gatewayPost(
      'v2/users/{email}/messages/{draftStableMimeId}/attachments/createFromExternalResource',
    ),
  ),
  AppendMailAsAttachment: write(gatewayPost('v2/me/messages/{draftStableMimeId}/attachments')),
  AttachmentCreateFile: repeatableWrite(direct('GET', 'attachment/gcreatefile'), inAnyOrder),
  AttachmentQueryAttachmentList: read(gatewayPost('v2/attachments/search')),
  AttachmentSaveToNetDrive: write(direct('POST', 'attachment/save2ndx')),
  // Each chunk is written to its own place, however often it arrives.
  AttachmentUploadChunk: repeatableWrite(direct('POST', 'attachment/gupload'), inAnyOrder),
  BatchGetBigAttachItem: read(gatewayGet('v2/bigAttachments/getById')),
  GetBigAttachmentDirectDownloadUrl: read(direct('GET', 'attachment/gdown')),
  GetCalendarEventAttachmentDownloadUrl: read(
    gatewayGet(
      'v2/users/{email}/calendars/{calendarId}/events/{eventId}/attachments/{attachmentId}/$location',
    ),
  ),
  GetMailAttachmentDownloadUrl: read(
    gatewayGet('v2/me/messages/{stableMimeId}/attachments/{attachmentId}/$location'),
  ),
  MailGetConfidentialAttachmentDownloadUrl: read(
    gatewayPost(
      'v2/users/{ownerEmail}/mail/{ownerMailId}/attachments/{attachmentId}/createConfidentAttachmentDownloadSession',
    ),
  ),
  MailQueryAttachmentList: read(webmail('mail/queryAttachmentList')),
};
