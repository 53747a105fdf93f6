import { MailAttachmentType, type MailSDK } from 'corvane-core-sdk';
import { type MailBox, parseMailToUri } from 'corvane-spec';
import { convertMailBoxToMailBoxDisplayItem } from 'corvane-utils';
import { sanitizeForEditorDisplay } from 'editor-content/sanitize';
import type { ComposeMailParams, MailActionAttachment } from '#common/bridge/app.ts';

export type ComposeDefaults = NonNullable<Parameters<MailSDK['createComposeNewMailRM']>[0]>;

export function toFileAttachments(attachments: readonly MailActionAttachment[] | undefined) {
  return attachments?.map(({ name, data }) => ({
    type: MailAttachmentType.FileAttachment,
    file: new File([data], name),
  }));
}

/** Converts a new mail that was requested from outside the page, whose HTML is untrusted. */
export function toComposeDefaults({
  body,
  attachments,
  ...rest
}: ComposeMailParams): ComposeDefaults {
  return {
    ...rest,
    body:
      body?.contentType === 'html'
        ? { ...body, content: sanitizeForEditorDisplay(body.content) }
        : body,
    attachments: toFileAttachments(attachments),
  };
}

export function resolveComposeRmDefaultsFromMailto(uri: string | undefined): ComposeDefaults {
  if (!uri) return {};
  const { to, cc, bcc, subject, body } = parseMailToUri(uri);
  return toComposeDefaults({
    to: to.map(toRecipient),
    cc: cc.map(toRecipient),
    bcc: bcc.map(toRecipient),
    subject,
    body: body ? { content: body, contentType: 'html' } : undefined,
  });
}

function toRecipient(mailbox: MailBox) {
  const { addr, name } = convertMailBoxToMailBoxDisplayItem(mailbox);
  return { email: addr, name };
}
