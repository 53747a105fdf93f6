/*
 * Helps with a mail before it is sent: one handler checks it against a policy, the other downloads
 * a file and attaches it to a draft. The check works on the request alone and stores nothing. The
 * attachment handler downloads first, then checks the draft, then stores the file and links it to
 * the draft.
 */
import { domainOf } from 'corvane-spec';
import { z } from 'zod';
import { SystemFolder } from '../mailbox/folders.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { toAttachmentEntry } from '../wire/webMailRecords.ts';
import { type Handlers, handler, number } from './Handler.ts';

/** The sample organisation's one data-loss rule. */
const sensitiveWords = /\b(?:salary|salaries|payroll)\b/i;
const policyTip = 'This mail mentions salary data and goes to someone outside the organisation.';

/** The policy check before a send, and attaching a file from a URL. */
export const sendingAidHandlers: Handlers = {
  MailDlpQuickCheck: handler(
    {
      sender: z.string(),
      recipients: z.array(z.string()),
      subject: z.string(),
      bodyHtml: z.string().optional(),
      bodyPlain: z.string().optional(),
      attachments: z.array(z.object({ filename: z.string(), sizeBytes: z.number() })),
    },
    ({ sender, recipients, subject, bodyHtml, bodyPlain, attachments }) => {
      // Attachments count by file name, not by content. An absent body joins as an empty string,
      // so it needs no special case.
      const texts = [subject, bodyHtml, bodyPlain, ...attachments.map(({ filename }) => filename)];
      // Whole words in any case match: "Payroll" does, "payrolls" does not.
      const isSensitive = sensitiveWords.test(texts.join(' '));
      // One entry per recipient, in the order given, with an empty object where there is nothing
      // to say. A sensitive mail to one inside and one outside address gives an empty entry and
      // then a notification.
      const dispositions = recipients.map((email) => {
        const isOutside = domainOf(email) !== domainOf(sender);
        return isSensitive && isOutside
          ? { notification: { policyTipEnabled: true, policyTip } }
          : {};
      });
      return { dispositions };
    },
  ),

  AppendAttachmentsFromResourceUrl: handler(
    {
      draftStableMimeId: number,
      externalResource: z.object({
        url: z.url({ protocol: /^https?$/, hostname: /^(127\.0\.0\.1|localhost)$/ }),
        headers: z.record(z.string(), z.string()).optional(),
      }),
      attachment: z.object({ name: z.string().min(1), contentId: z.string() }),
    },
    async ({ draftStableMimeId, externalResource: { url, headers }, attachment }, { mailbox }) => {
      // The schema admits two local host names, and `redirect: 'error'` keeps a redirect from
      // leading the download elsewhere. A redirect or network failure becomes undefined and ends
      // in the same refusal as an error status.
      const response = await fetch(url, { headers, redirect: 'error' }).catch(() => undefined);
      if (!response?.ok) {
        throw new ServiceRefusal('attachment.unreachable', 'The file could not be downloaded.');
      }
      const content = await response.bytes();
      // Looked up after the download, because the draft may be sent or deleted while that is
      // awaited. Checking before `files.add` also avoids storing a file that no draft refers to.
      const draft = mailbox.mails.byId(draftStableMimeId);
      if (draft?.folderId !== SystemFolder.Drafts) {
        throw new ServiceRefusal('mail.notFound', 'This draft no longer exists.');
      }
      const fileId = mailbox.files.add(content);
      // The attachment id is the stored file's id behind an "f", so file 12 becomes "f12". The
      // size is that of the bytes received.
      const file = { id: `f${fileId}`, name: attachment.name, size: content.length, fileId };
      mailbox.mails.changeContent(draft, { attachments: [...draft.attachments, file] });
      const entry = toAttachmentEntry(file, draft, mailbox.account.email);
      return { data: { ...entry, clientId: attachment.contentId } };
    },
  ),
};
