import PostalMime, { type Address } from 'postal-mime';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import type { NewMail, Person } from './Mail.ts';
import type { Mailbox } from './openMailbox.ts';

/** Reads an .eml file and stores its attachments. */
export async function parseEml(
  { files }: Mailbox,
  content: Uint8Array,
): Promise<Omit<NewMail, 'folderId'>> {
  const mail = await PostalMime.parse(content);
  const [from] = toPeople(mail.from && [mail.from]);
  if (!from) throw new ServiceRefusal('mail.invalidFile', 'This file is not a mail.');
  return {
    from,
    to: toPeople(mail.to),
    cc: toPeople(mail.cc),
    bcc: toPeople(mail.bcc),
    subject: mail.subject ?? '',
    messageId: mail.messageId ?? `<${crypto.randomUUID()}@import.invalid>`,
    date: Math.max(0, Date.parse(mail.date ?? '')) || Date.now(),
    isHtml: mail.html !== undefined,
    body: mail.html ?? mail.text ?? '',
    attachments: mail.attachments.map(({ filename, content, related, contentId }, index) => {
      const bytes = typeof content === 'string' ? Buffer.from(content) : new Uint8Array(content);
      return {
        id: `${index + 1}`,
        name: filename ?? 'attachment',
        size: bytes.length,
        fileId: files.add(bytes),
        contentId: related ? contentId?.replace(/^<|>$/g, '') : undefined,
      };
    }),
  };
}

function toPeople(addresses: Address[] = []): Person[] {
  return addresses
    .flatMap((entry) => entry.group ?? [entry])
    .flatMap(({ name, address }) => (address ? [{ name, email: address }] : []));
}
