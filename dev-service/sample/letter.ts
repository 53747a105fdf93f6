/*
 * Shortens the writing of sample mails: `letter` fills in the usual fields around a plain text,
 * and the two other helpers make attachments from a few lines.
 */
import type { Person } from 'corvane-spec';
import { encode } from 'html-entities';
import { SystemFolder } from '../mailbox/folders.ts';
import { clara } from './people.ts';
import type { SampleMail } from './SampleMail.ts';
import { writePdf } from './writePdf.ts';

/** A read mail in Clara's inbox, unless `details` differ. Each line of `text` is a paragraph. */
export function letter(
  daysAgo: number,
  from: Person,
  subject: string,
  text: string,
  details: Partial<SampleMail> = {},
): SampleMail {
  // The sender's name becomes the last paragraph as a signature. Empty lines are dropped, so a
  // double line break adds no gap.
  const lines = [...text.split('\n'), from.name].filter(Boolean);
  // `details` is spread last and replaces whole fields, even the body. The sender is compared by
  // identity, so a copy of the person object would land in the inbox.
  return {
    from,
    subject,
    to: [clara],
    isRead: true,
    hoursAgo: daysAgo * 24,
    folderId: from === clara ? SystemFolder.Sent : SystemFolder.Inbox,
    body: lines.map((line) => `<p>${encode(line)}</p>`).join(''),
    ...details,
  };
}

export function pdf(title: string, ...lines: string[]) {
  // The title serves as both the file name and the first line of the document.
  return { name: `${title}.pdf`, content: writePdf([title, ...lines]) };
}

export function textFile(name: string, ...lines: string[]) {
  return { name, content: Buffer.from(`${lines.join('\n')}\n`) };
}
