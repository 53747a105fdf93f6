/*
 * Turns the bytes of a mail file into a mail that lacks only its folder, which is left to the
 * caller. The file is refused before its first attachment is stored, so a refusal leaves no files
 * behind.
 */
import { parseMailFile } from 'corvane-mime';
import type { Person } from 'corvane-spec';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import type { NewMail } from './Mail.ts';
import type { Mailbox } from './openMailbox.ts';

/** Reads an .eml file and stores its attachments. */
export async function parseEml(
  { files }: Mailbox,
  content: Uint8Array,
): Promise<Omit<NewMail, 'folderId'>> {
  const parsed = await parseMailFile(content);
  const mail = parsed.isOk() ? parsed.value : undefined;
  // Delivery reports may come from someone without an address, such as MAILER-DAEMON.
  if (!mail?.from) throw new ServiceRefusal('mail.invalidFile', 'This file is not a mail.');
  // A missing or negative date becomes 0 and then the present time. Attachment ids count from 1 in
  // the file's order, so they are unique within this mail only.
  return {
    from: mail.from,
    to: mail.to.filter(hasEmail),
    cc: mail.cc.filter(hasEmail),
    bcc: mail.bcc.filter(hasEmail),
    subject: mail.subject,
    messageId: mail.messageId ?? `<${crypto.randomUUID()}@import.invalid>`,
    date: Math.max(0, mail.date ?? 0) || Date.now(),
    isHtml: mail.isHtml,
    body: mail.body,
    attachments: mail.attachments.map(({ name, data, contentId }, index) => ({
      id: `${index + 1}`,
      name,
      size: data.length,
      fileId: files.add(data),
      contentId,
    })),
  };
}

const hasEmail = ({ email }: Person) => email !== '';
