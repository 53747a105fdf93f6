import type { BigAttachmentExpiry } from './attachmentRequests.ts';
import type { ContactBodies } from './contactRequests.ts';
import type { MailListBodies } from './mailListRequests.ts';
import type { MailReadingBodies } from './mailReadingBodies.ts';
import type { DeliveryAndReadStatus } from './mailRequests.ts';
import type { PeopleBodies } from './peopleRequests.ts';

interface ImportBody {
  /** "100" for success. */
  code?: string;
  message?: string;
  taskId?: string;
  total?: number;
}

/** The service's own body for keys whose route converts it into the contract's response. */
export type ConvertedBodies = PeopleBodies &
  ContactBodies &
  MailReadingBodies &
  MailListBodies & {
    GetMailAttachmentDownloadUrl: { location: string };
    MailGetConfidentialAttachmentDownloadUrl: { location: string };
    GetCalendarEventAttachmentDownloadUrl: { location: string };
    GetQuarantineBatchMailNumber: { total?: number };
    BatchGetBigAttachItem: Omit<BigAttachmentExpiry, 'bigAttachId'>;
    AppendAttachmentsFromResourceUrl: { data?: unknown };
    AttachmentUploadChunk: { fileinfo?: unknown; code?: string };
    AttachmentSaveToNetDrive: { fileId?: string; code?: string };
    ContactsPrepareImport: ImportBody;
    MailGroupImportMailGroupMembers: ImportBody;
  };

/** What the newer interfaces of keys send. */
export interface NewerBodies {
  AccountGetAccountList: { users: DepartmentUser[]; total?: number };
  DriveQueryFileList: { items: TemporaryFile[]; nextCursor?: string; hasMore: boolean };
  GetQuarantineBatchMailNumber: { total?: number };
  MailGetEnvMailSendStatus: { statuses: DeliveryStatus[]; hasMore: boolean; nextCursor?: string };
  MailGroupCreateMailGroup: unknown;
  MailGroupUpdateMailGroup: unknown;
}

/** A colleague as the API gateway writes them. */
export interface DepartmentUser {
  email: string;
  displayName?: string;
  name?: string;
  nickname?: string;
  employeeNo?: string;
  avatar?: { url?: string; bfColor?: string };
}

/** A file of the temporary space. One without an id could be neither fetched nor deleted. */
export interface TemporaryFile {
  id: string;
  name: string;
  size: number;
  modifiedTime?: string | number;
  expiresInSeconds?: number;
  neverExpires?: boolean;
  parentId?: string;
  type?: string;
}

export interface DeliveryStatus extends DeliveryAndReadStatus {
  email: string;
  customName?: string;
  emailType: 'user' | 'group';
  updatedTime?: string | number;
}
