import { z } from 'zod';
import type { Mailbox } from './openMailbox.ts';

const recordName = 'userNotices';

/** What the service has to tell the owner of a mailbox. */
export const userNotices = z
  .object({
    /** `placeholders` is sent as it is, so that a test can send broken JSON. */
    banners: z.array(z.object({ message: z.string(), placeholders: z.string().optional() })),
    quarantinedMails: z.number().int().min(0),
    /** Other mailboxes whose quarantine the owner manages. */
    managedQuarantines: z.array(z.string()),
    isBanned: z.boolean(),
    newFeature: z.object({ version: z.string(), autoPopup: z.boolean() }),
  })
  .partial();

export const readUserNotices = ({ records }: Mailbox) =>
  userNotices.parse(records.read(recordName) ?? {});

export function changeUserNotices(mailbox: Mailbox, changes: z.infer<typeof userNotices>): void {
  mailbox.records.write(recordName, { ...readUserNotices(mailbox), ...changes });
}
