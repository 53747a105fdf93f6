/*
 * Prepares a mail merge, from the uploaded sheet to the check of its recipients. The sheet is kept
 * in the mailbox under a file id, and later calls load it by that id and read its rows afresh.
 * Matching personal files stores the sheet again together with them, so the client must go on with
 * the id from that answer for previews to show those files.
 */
import { domainOf } from 'corvane-spec';
import { encode } from 'html-entities';
import { z } from 'zod';
import {
  fillIn,
  findUpload,
  loadSheet,
  personalFile,
  readRows,
  storeSheet,
  takeSheet,
} from '../compose/mailMerge.ts';
import { isInDirectory } from '../directory/directory.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import { listedAttachments, toAttachmentEntry } from '../wire/webMailRecords.ts';
import { type Handlers, handler, number } from './Handler.ts';

const fileId = z.string().min(1);

export const mailMergeHandlers: Handlers = {
  MailMergeUploadFile: handler(
    {
      file: z.instanceof(File),
      rcptColumnName: z.string().min(1),
      attachmentColumnName: z.string().optional(),
      variables: z.string().default(''),
    },
    ({ file, variables, ...columns }, { mailbox }) =>
      takeSheet(mailbox, file, { ...columns, variables: variables.split(',') }),
  ),

  MailMergeUploadAttachment: handler(
    { file: z.instanceof(File) },
    async ({ file }, { mailbox }) => {
      // An empty file is not stored, and the answer then has no `fileId`.
      if (file.size === 0) return {};
      const fileId = mailbox.files.upload(await file.bytes());
      return { fileId, fileName: file.name, size: file.size };
    },
  ),

  MailMergeMatchAttachments: handler(
    { fileId, attachments: z.array(personalFile) },
    ({ fileId, attachments: files }, { mailbox }) => {
      // Each file must be a known upload before the sheet is stored with it; the result of the
      // lookup is not needed.
      for (const file of files) findUpload(mailbox, file.fileId);
      const sheet = { ...loadSheet(mailbox, fileId), files };
      if (!sheet.attachmentColumnName) {
        throw new ServiceRefusal('mailMerge.noFileColumn', 'The sheet names no personal files.');
      }
      return {
        fileId: storeSheet(mailbox, sheet),
        rows: readRows(sheet).map(({ rcpt, files, missingNames }) => ({
          rcpt,
          matchedAttachments: files.map(({ fileName: name, fileId: path }) => ({ name, path })),
          unmatchedAttachmentNames: missingNames,
        })),
      };
    },
  ),

  MailMergePreview: handler(
    { fileId, draftMailId: z.string(), rowIndex: number.int().min(0) },
    ({ fileId, draftMailId, rowIndex }, { mailbox }) => {
      // Rows count from zero, so an index equal to the number of rows is refused.
      const row = readRows(loadSheet(mailbox, fileId))[rowIndex];
      if (!row) throw new ServiceRefusal('mailMerge.noSuchRow', 'The sheet has no such row.');
      const draft = mailbox.mails.findLatest(draftMailId);
      if (!draft) throw new ServiceRefusal('mail.notFound', 'This draft no longer exists.');
      // `fillIn` needs the body as well, which is fetched apart from the draft's other fields.
      const { subject, body } = fillIn({ ...draft, body: mailbox.mails.bodyOf(draft) }, row);
      // A plain-text body is encoded so that characters such as `<` show as typed, and `pre-wrap`
      // keeps its line breaks.
      return {
        subject,
        bodyHtml: draft.isHtml ? body : `<div style="white-space:pre-wrap">${encode(body)}</div>`,
        attachments: [
          ...listedAttachments(draft).map(({ name, id }) => ({ name, attachmentId: id })),
          ...row.files.map(({ fileName: name, fileId: path }) => ({ name, path })),
        ],
        resourceList: draft.attachments
          .filter(({ contentId }) => contentId)
          .map((file) => toAttachmentEntry(file, draft, mailbox.account.email)),
      };
    },
  ),

  MailMergeCheckSend: handler({ fileId }, ({ fileId }, { mailbox, mailboxOf, sampleLanguage }) => {
    const errorMessage = sampleLanguage.say('Your organisation has no such mailbox.');
    const ownDomain = domainOf(mailbox.account.email);
    // Only addresses in the sender's own domain can be judged here; those of other domains pass
    // unchecked. An own address fails when it has neither a mailbox nor a directory entry.
    const isUnknown = (email: string) =>
      domainOf(email) === ownDomain && !mailboxOf(email) && !isInDirectory(email);
    return {
      failedRows: readRows(loadSheet(mailbox, fileId))
        .filter(({ rcpt }) => isUnknown(rcpt))
        .map(({ rcpt }) => ({ rcpt, errorMessage })),
    };
  }),
};
