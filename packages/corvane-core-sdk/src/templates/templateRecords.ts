import type { TemplateMessageRecord, TemplateRecord } from 'corvane-request-routes';
import { type Person, toPeople } from 'corvane-spec';

/** A public template is shared inside the organisation. */
export type TemplateType = 'personal' | 'public';

export interface TemplateMessage {
  subject: string;
  /** HTML whose images refer to the template's attachments by content id. */
  body: string;
  to: readonly Person[];
  cc: readonly Person[];
  bcc: readonly Person[];
  extensions: Readonly<Record<string, unknown>>;
}

/** The users and departments that may see and use a public template. */
export interface TemplateScope {
  uids: readonly string[];
  deptIds: readonly string[];
}

export interface TemplateDetail {
  id: string;
  name: string;
  message: TemplateMessage;
  isOwner: boolean;
  ownerUid: string;
  scope: TemplateScope;
}

export const toServiceType = (type: TemplateType) =>
  type === 'personal' ? ('personal' as const) : ('domainShared' as const);

export const toServiceScope = (scope?: Partial<TemplateScope>) => ({
  uids: scope?.uids,
  depids: scope?.deptIds,
});

export function toServiceMessage(message: Partial<TemplateMessage>): TemplateMessageRecord {
  const { subject = '', body, to, cc, bcc, extensions } = message;
  const recipients = { toRecipients: to, ccRecipients: cc, bccRecipients: bcc };
  return { subject, body: { bodyHtml: body }, ...recipients, extensions };
}

export function toTemplateDetail(record: TemplateRecord): TemplateDetail {
  const { id = '', name = '', message = {}, isOwner = false, ownerUid = '', scope } = record;
  return {
    id,
    name,
    message: {
      subject: message.subject ?? '',
      body: message.body?.bodyHtml ?? '',
      to: toPeople(message.toRecipients),
      cc: toPeople(message.ccRecipients),
      bcc: toPeople(message.bccRecipients),
      extensions: message.extensions ?? {},
    },
    isOwner,
    ownerUid,
    scope: { uids: scope?.uids ?? [], deptIds: scope?.depids ?? [] },
  };
}
