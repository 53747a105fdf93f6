import type { MailPerson } from '../records/mailRecords.ts';

type ById = { id: string };
type TemplateKind = 'personal' | 'domainShared';
type Recipients = readonly Partial<MailPerson>[];

export interface TemplateMessageRecord {
  subject?: string;
  body?: { bodyHtml?: string };
  toRecipients?: Recipients;
  ccRecipients?: Recipients;
  bccRecipients?: Recipients;
  extensions?: Readonly<Record<string, unknown>>;
}

export interface TemplateRecord {
  id?: string;
  name?: string;
  message?: TemplateMessageRecord;
  isOwner?: boolean;
  ownerUid?: string;
  scope?: { uids?: readonly string[]; depids?: readonly string[] };
}

export interface TemplateAttachment {
  id: string;
  name: string;
  size: number;
  /** Set for an image that the body shows. */
  contentId?: string;
}

/** A template changes only by way of a draft, which is then published. */
export interface MailTemplateRequests {
  CreateMailTemplate(parameters: {
    type: TemplateKind;
    isDraft: boolean;
    name: string;
    /** Either the mail to copy, or the content. */
    mailId?: string;
    message?: TemplateMessageRecord;
  }): Partial<ById>;
  /** With `type`, the draft becomes a new template instead of replacing its source. */
  CopyMailTemplateToDraft(parameters: ById & { type?: TemplateKind }): Partial<ById>;
  UpdateMailTemplate(
    parameters: ById & { template: Pick<TemplateRecord, 'name' | 'message' | 'scope'> },
  ): unknown;
  PublishMailTemplate(parameters: ById): ById;
  UpdateMailTemplateScope(parameters: ById & Pick<TemplateRecord, 'scope'>): unknown;
  DeleteMailTemplate(parameters: ById): unknown;

  GetMailTemplateDetail(parameters: ById): TemplateRecord;
  SearchMailTemplates(parameters: {
    type: TemplateKind;
    keyword: string;
    offset: number;
    limit: number;
  }): { templates?: TemplateRecord[]; total?: number };
  CopyMailTemplateToMail(parameters: ById): { mailId: string };

  ListMailTemplateAttachments(parameters: ById): { attachments?: TemplateAttachment[] };
  CreateUploadAttachmentSession(
    parameters: ById & { attachment: Omit<TemplateAttachment, 'id'> },
  ): {
    uploadUrl: string;
  };
  GetMailTemplateAttachmentDownloadUrl(parameters: ById & { attachmentId: string }): {
    /** Relative to the API host. */
    location: string;
  };

  GetRecentUsedTemplateList(parameters: Record<string, never>): { templates?: TemplateRecord[] };
  AddRecentUsedTemplate(parameters: ById): unknown;
  RemoveRecentUsedTemplate(parameters: ById): unknown;
}
