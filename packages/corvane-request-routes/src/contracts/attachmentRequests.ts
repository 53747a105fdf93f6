import type { AttachmentEntry, MailListItem } from '../records/mailRecords.ts';

/** Attachments, uploads and download URLs. */
export interface AttachmentRequests {
  MailQueryAttachmentList(parameters: {
    /** The search as JSON text. */
    query: string;
    maxLength: number;
  }): { attachList?: AttachmentEntry[]; mailList?: MailListItem[] };
  BatchGetBigAttachItem(parameters: { bigAttachIds: string[] }): { items: BigAttachmentExpiry[] };

  AttachmentCreateFile(parameters: {
    /** In bytes. */
    size: number;
  }): {
    /** "0" for success. */
    code: string;
    uploadid?: string;
  };
  AttachmentUploadChunk(parameters: {
    uploadId: string;
    filename: string;
    /** A page sends a blob, whose bytes never pass through its thread. */
    data: Blob | Uint8Array<ArrayBuffer>;
    /** The chunk's place in the file; `end` is the offset after its last byte. */
    partition: { start: number; end: number };
  }): {
    fileInfo?: unknown;
    /** "0" for success. */
    code?: string;
  };
  AttachmentSaveToNetDrive(parameters: Readonly<Record<string, string>>): { fileId: string };

  GetBigAttachmentDirectDownloadUrl(parameters: { itemId: string }): string;
  GetMailAttachmentDownloadUrl(parameters: { stableMimeId: string; attachmentId: string }): string;
  MailGetConfidentialAttachmentDownloadUrl(parameters: {
    attachmentId: string;
    /** The sender's copy of the mail. */
    ownerEmail: string;
    ownerMailId: string;
    /** The reader's copy of the mail. */
    receiverEmail: string;
    receiverMailId: string;
  }): string;
  GetCalendarEventAttachmentDownloadUrl(parameters: {
    email: string;
    calendarId: string;
    eventId: string;
    attachmentId: string;
  }): string;

  AppendAttachmentsFromResourceUrl(parameters: {
    email: string;
    draftStableMimeId: string;
    attachmentInfo: {
      downloadUrl: string;
      /** What the service has to send when it fetches the file. */
      requestHeaders?: unknown;
      name: string;
      clientId: string;
    };
  }): unknown;
  AppendMailAsAttachment(parameters: {
    draftStableMimeId: string;
    contentId: string;
    referenceMailId: string;
    referenceMailEmail: string;
    name: string;
  }): unknown;
}

/** How long the service still keeps a large attachment. */
export interface BigAttachmentExpiry {
  bigAttachId: string;
  expiresInSeconds?: number;
  neverExpires?: boolean;
}
