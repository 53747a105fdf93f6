import { MailAttachmentType, type NewMailDefaults } from 'corvane-core-sdk';
import { type MailToUri, parseMailToUri } from 'corvane-spec';
import { convertPlainTextToHtml, mailBoxesToPeople } from 'corvane-utils';
import { sanitizeForEditorDisplay } from 'editor-content/sanitize';
import type { ComposeMailParams, MailActionAttachment } from '#common/bridge/app.ts';

export type ComposeDefaults = NewMailDefaults;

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
  missingFileNames,
  ...rest
}: ComposeMailParams): ComposeDefaults {
  return {
    ...rest,
    body:
      body?.contentType === 'html'
        ? { ...body, content: sanitizeForEditorDisplay(body.content) }
        : body,
    attachments: toFileAttachments(attachments),
    missingFiles: missingFileNames?.map((filename) => ({ filename, size: 0 })),
  };
}

export function resolveComposeRmDefaultsFromMailto(uri: string | undefined): ComposeDefaults {
  const link = uri ? tryParseMailToUri(uri) : undefined;
  if (!link) return {};
  const { to, cc, bcc, subject, body } = link;
  return toComposeDefaults({
    to: mailBoxesToPeople(to),
    cc: mailBoxesToPeople(cc),
    bcc: mailBoxesToPeople(bcc),
    subject,
    body: body ? { content: convertPlainTextToHtml(body), contentType: 'html' } : undefined,
  });
}

/** A broken link still opens an empty mail. */
function tryParseMailToUri(uri: string): MailToUri | undefined {
  try {
    return parseMailToUri(uri);
  } catch {
    return undefined;
  }
}
