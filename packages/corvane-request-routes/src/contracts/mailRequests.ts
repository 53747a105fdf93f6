import type { NumericBoolean } from 'corvane-interface';
import type { EnvironmentRelatedFile } from '../records/fileRecord.ts';
import type {
  AttachmentEntry,
  IMailData,
  MailPerson,
  SessionDetail,
} from '../records/mailRecords.ts';
import type { ServerTask } from '../records/serverTask.ts';

/** Loading, listing, searching, changing and sending mail. */
export interface MailRequests {
  MailLoadMail(parameters: { mailId: string; charset?: string }): { data?: IMailData };
  MailLoadConfidentialMail(parameters: {
    /** The mail's context text. */
    h: string;
    /** The password that the user typed. */
    c: string;
  }): { data?: IMailData; errorMessage?: string };
  MailLoadSession(parameters: {
    sessionId: string;
    /** For what is only shown: the cache can lack mails of the conversation. */
    preferCache?: boolean;
  }): { session?: SessionDetail };
  GatewayLoadMail(parameters: {
    access: { accessTarget: string };
    param: { mailId: string; fields: string[] };
  }): { data?: { mailItems?: { stableMimeId?: string } } };
  MailGetMailIdByStableMimeId(parameters: { stableMimeId: string }): { mailId: string };
  MailGetMailDownloadUrl(parameters: {
    mailId: string;
    fileName: string;
    contentDisposition: 'inline' | 'attachment';
    charset?: string;
  }): { url: string };
  PreviewGetPreviewMeta(parameters: Readonly<Record<string, string | number | undefined>>): {
    preview?: {
      status: string;
      type?: string;
      name?: string;
      content?: { src: string };
      printEnabled?: boolean;
    };
  };

  MailOperateMails(parameters: {
    /** JSON text of the mails' ids. */
    mails?: string;
    /** JSON text of the conversations' ids. */
    sessions?: string;
    folderCount?: NumericBoolean;
    tagCount?: NumericBoolean;
    op: string;
    argument?: string;
  }): { extend?: { mailNav?: MailRecounts } };
  CopyMail(parameters: {
    stableMimeId: string;
    destinationEmail: string;
    destinationFolderId: string;
  }): unknown;
  CreateAsyncMoveMailsTask(parameters: {
    targetFolderId: string;
    conditions: { fromAddresses: string[]; fromDomains: string[]; folderIds: string[] };
  }): unknown;
  CreatePackageAttachmentsTask(parameters: {
    mailId: string;
    /** JSON text of the attachments' ids. */
    attachmentIds: string;
  }): { taskList: ServerTask[] };
  CreateRecallMailTask(parameters: { mailId: string }): { taskList: ServerTask[] };
  GetAllTaskList(parameters: Record<string, never>): { taskList?: ServerTask[] };
  MailProcessReceipt(parameters: {
    mailId: string;
    /** JSON text of the receipt; empty to decline. */
    receiptMailJsonData: string;
  }): unknown;

  MailSaveMail(parameters: {
    /** JSON text of the mail. */
    mailJsonData: string;
  }): { data?: { mailId: string; attachList?: AttachmentEntry[] } };
  MailSendMail(parameters: {
    /** JSON text of the mail. */
    mailJsonData: string;
  }): {
    /** The recipients that the service refused. */
    fail?: string[];
  };
  CancelDelaySendMail(parameters: { uuid: string }): { mailId: string };
  MailForwardMail(parameters: {
    /** JSON text of the mails' ids. */
    mails: string;
  }): { data: { mailId: string; attachList?: AttachmentEntry[] } };
  MailGetReplyAllReceipients(parameters: {
    mailId: string;
  }): { to?: MailPerson[]; cc?: MailPerson[]; bcc?: MailPerson[] } | undefined;
  MailScanAttachments(parameters: {
    /** JSON text of the mail's head and attachments. */
    mailJsonData: string;
  }): { resultMap?: Readonly<Record<string, string>> };
  MailDlpQuickCheck(parameters: {
    sender: string;
    recipients: string[];
    subject: string;
    bodyHtml?: string;
    bodyPlain?: string;
    attachments: { filename: string; sizeBytes: number }[];
  }): { dispositions: { notification?: { policyTipEnabled?: boolean; policyTip?: string } }[] };
  MailImportEmlFile(parameters: { folderId: string; fileInfo: EnvironmentRelatedFile }): unknown;

  MailGetMailSendStatus(parameters: {
    /** JSON text of the mails' ids. */
    mails: string;
  }): {
    dataMap?: Readonly<
      Record<string, { mailId: string; sendStatus?: number; sendStatusList?: { status: number }[] }>
    >;
  };
  MailGetEnvMailSendStatus(parameters: {
    mailId: string;
    stableMimeId?: string;
    mailGroupEmail?: string;
    cursor?: string;
    size: number;
  }): DeliveryStatusPage;
}

/** How far a sent mail has come, recipient by recipient. */
export interface DeliveryStatusPage {
  entries: DeliveryStatusEntry[];
  nextCursor?: string;
  hasMore: boolean;
}

export interface DeliveryStatusEntry extends Partial<DeliveryAndReadStatus> {
  recipient: { email: string; displayName?: string; type: 'user' | 'group' };
  /** Milliseconds since 1970. */
  actionTimestamp?: number;
  /** The time as the service writes it. */
  actionDisplayTime?: string;
}

export interface DeliveryAndReadStatus {
  deliveryStatus:
    | 'POSTING'
    | 'DELIVERIED'
    | 'APPROVAL_WAITING'
    | 'BOUNCED'
    | 'QUARANTINED'
    | 'APPROVAL_REJECTED'
    | 'DELIVERY_UNKNOWN';
  readStatus: 'READ' | 'UNREAD' | 'READ_UNKNOWN';
}

/** The folders and tags that the service recounted after an operation. */
export interface MailRecounts {
  folders?: { id: string; total: number; unread: number }[];
  tags?: { id: string; total: number; unread: number }[];
}
