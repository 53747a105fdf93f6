import { z } from 'zod';
import type { Mailbox } from './openMailbox.ts';

const record = 'heldMails';
const person = z.object({ name: z.string(), email: z.string() });

const heldMail = z.object({
  id: z.string(),
  from: person,
  to: z.array(person),
  subject: z.string(),
  body: z.string(),
  attachments: z
    .array(z.object({ id: z.string(), name: z.string(), size: z.number(), fileId: z.number() }))
    .optional(),
  date: z.number(),
  /** The rule that held the mail. */
  rule: z.string(),
  /** Set for a mail to a group, of which each reviewer has a copy with the same id. */
  groupMail: z
    .object({ sender: z.string(), messageId: z.string(), reviewers: z.array(z.string()) })
    .optional(),
  review: z.object({ isApproved: z.boolean(), reviewer: z.string(), time: z.number() }).optional(),
});

/** A mail that waits for the approval of the mailbox's owner, or has had their review. */
export type HeldMail = z.output<typeof heldMail>;

/** Newest first. */
export function readHeldMails({ records }: Mailbox): HeldMail[] {
  return z.array(heldMail).parse(records.read(record) ?? []);
}

export function writeHeldMails({ records }: Mailbox, mails: HeldMail[]): void {
  records.write(
    record,
    mails.toSorted((a, b) => b.date - a.date),
  );
}
