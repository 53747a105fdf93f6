import { z } from 'zod';
import type { Mailbox } from './openMailbox.ts';

const recordName = 'policy';
const switches = z.record(z.string(), z.string());

/** What the organisation has decided for an account; switches are laid over the defaults. */
export const accountPolicy = z.object({
  features: switches.optional(),
  graySwitches: switches.optional(),
  /** What all attachments of a mail may have together, in bytes. */
  attachSizeLimit: z.number().int().optional(),
  /** Conditional-access rules in force, such as "DENY_LOCAL_ATTACHMENT_UPLOAD". */
  deniedAccess: z.array(z.templateLiteral(['DENY_', z.string()])).optional(),
});

export const readAccountPolicy = ({ records }: Mailbox) =>
  accountPolicy.parse(records.read(recordName) ?? {});

export function changeAccountPolicy(mailbox: Mailbox, changes: z.infer<typeof accountPolicy>) {
  mailbox.records.write(recordName, { ...readAccountPolicy(mailbox), ...changes });
}
