/*
 * Turns a short description of a mail into a stored one and fills in what the description leaves
 * out. The bytes of its files go into the mailbox's file store while the mail is being built, so
 * that the attachments can refer to them by id. Marks follow last, because they need the added
 * mail.
 */
import { domainOf, type Person } from 'corvane-spec';
import { withSummary } from '../assistant/readMail.ts';
import type { Mail, NewMail } from '../mailbox/Mail.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';

type Optional = 'attachments' | 'bcc' | 'cc' | 'date' | 'isHtml' | 'messageId';

/** A mail of the sample, as short as it can be told. */
export interface SampleMail extends Omit<NewMail, Optional>, Partial<Pick<NewMail, 'cc'>> {
  from: Person;
  hoursAgo: number;
  isPlain?: boolean;
  isReplied?: boolean;
  isForwarded?: boolean;
  files?: { name: string; content: Buffer; contentId?: string }[];
}

/** The ids of the sample account's own folders and tags. */
export type SampleIds = Record<
  'quay' | 'permits' | 'crane' | 'invoices' | 'paid' | 'customer' | 'waiting' | 'safety',
  string
>;

const hour = 60 * 60 * 1000;

/** Puts a sample mail into a mailbox. */
export function addSampleMail(mailbox: Mailbox, sample: SampleMail): Mail {
  const {
    hoursAgo,
    isPlain = false,
    isReplied = false,
    isForwarded = false,
    files = [],
    cc = [],
    ...mail
  } = sample;
  const date = Date.now() - hoursAgo * hour;
  const isHtml = !isPlain;
  // The message id joins the date, the subject's length and the sender's domain, so it differs
  // only where one of these does. Attachment ids count from 1 within the mail.
  const added = mailbox.mails.add({
    ...withSummary({ ...mail, isHtml }),
    cc,
    date,
    bcc: [],
    messageId: `<${date}.${mail.subject.length}@${domainOf(mail.from.email)}>`,
    attachments: files.map(({ name, content, contentId }, index) => ({
      name,
      contentId,
      id: `${index + 1}`,
      size: content.length,
      fileId: mailbox.files.add(content),
    })),
  });
  if (isReplied || isForwarded) mailbox.mails.mark([added], { isReplied, isForwarded });
  return added;
}
