/*
 * Handles large attachments, which a mail carries as links. An entry brings its own download URL
 * or names a drive item: the check refuses a mail whose drive items can't be read, and linking
 * later turns the items into public URLs and appends the new ones to the body.
 */
import type { BigAttachmentEntry } from 'corvane-request-routes';
import { convertFileSizeToDisplayString, convertPlainTextToHtml } from 'corvane-utils';
import { encode } from 'html-entities';
import { findReadableItem } from '../drive/driveAccess.ts';
import type { NewMail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';

/** Refuses a mail that names a drive item which the account can't read. */
export function checkBigAttachments(mailbox: Mailbox, files: readonly BigAttachmentEntry[]): void {
  const gone = files.find(
    (file) => !file.downloadUrl && !findReadableItem(mailbox, file.attachmentId ?? ''),
  );
  if (gone) throw new ServiceRefusal('attachment.notFound', `The file “${gone.fileName}” is gone.`);
}

/**
 * Expects an entry without a URL to name an existing drive item, which `checkBigAttachments`
 * establishes.
 */
export function toPublicLink(mailbox: Mailbox, file: BigAttachmentEntry, origin: string) {
  const { fileName, size, attachmentId = '' } = file;
  const downloadUrl =
    file.downloadUrl ??
    `${origin}/attachment/gdown?itemid=${mailbox.drive.find(attachmentId)?.linkKey}`;
  return { fileName, size, downloadUrl };
}

/** Turns a leaving mail's drive items into public links, and lists the new links in its body. */
export function linkBigAttachments(mailbox: Mailbox, mail: NewMail, origin: string): NewMail {
  if (!mail.bigAttachments) return mail;
  const links = mail.bigAttachments.map((file) => toPublicLink(mailbox, file, origin));
  // A link that the body already shows isn't listed again. The search uses the encoded URL because
  // the rows write it that way, with `&` as `&amp;`.
  const rows = links
    .filter(({ downloadUrl }) => !mail.body.includes(encode(downloadUrl)))
    .map(
      ({ fileName, size, downloadUrl }) =>
        `<div><a href="${encode(downloadUrl)}">${encode(fileName)}</a> (${convertFileSizeToDisplayString(size)})</div>`,
    );
  if (rows.length === 0) return { ...mail, bigAttachments: links };
  const block = `<div class="__tervix__bigattach" style="margin-top:16px"><b>Large attachments</b>${rows.join('')}</div>`;
  // The block is HTML, so a plain text has to be converted before it is joined, and the result is
  // marked as HTML.
  const body = (mail.isHtml ? mail.body : convertPlainTextToHtml(mail.body)) + block;
  return { ...mail, body, isHtml: true, bigAttachments: links };
}
