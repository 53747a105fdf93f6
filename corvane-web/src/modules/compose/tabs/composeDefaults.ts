import { MailAttachmentType, type NewMailDefaults } from 'corvane-core-sdk';
import { sanitizeForEditorDisplay } from 'editor-content/sanitize';
import type { ComposeMailParams, MailActionAttachment } from '#common/bridge/app.ts';
import { readMailtoLink } from '#web/hooks/index.ts';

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

/** A broken link still opens an empty mail. */
export const resolveComposeRmDefaultsFromMailto = (uri = ''): ComposeDefaults =>
  toComposeDefaults(readMailtoLink(uri) ?? {});
