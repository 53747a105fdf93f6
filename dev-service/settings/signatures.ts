/*
 * Keeps all signature settings of a mailbox in one record. The schema fills in each missing part,
 * so readers get a complete object even before the first write, and changeSignatures writes that
 * object back and logs the change.
 */
import { z } from 'zod';
import { ChangeAction } from '../mailbox/ChangeLog.ts';
import type { Mailbox } from '../mailbox/openMailbox.ts';

export const signatureSlot = z.enum(['TagsignatureIdForNew', 'TagsignatureIdForResponse']);

const signatures = z.object({
  personal: z
    .array(
      z.object({
        id: z.string(),
        sourceType: z.enum(['webmail', 'pallmail']),
        subject: z.string(),
        html: z.boolean(),
        content: z.string(),
      }),
    )
    .default([]),
  /** The id of each slot's default. */
  defaults: z.partialRecord(signatureSlot, z.string()).default({}),
  /** The organisation's templates, and the user's values for their variables. */
  business: z
    .array(z.object({ id: z.string(), subject: z.string(), template: z.string() }))
    .default([]),
  businessInfo: z.record(z.string(), z.string()).default({}),
  businessOnly: z.boolean().default(false),
});

export type Signatures = z.output<typeof signatures>;

export function readSignatures({ records }: Mailbox): Signatures {
  return signatures.parse(records.read('signatures') ?? {});
}

/**
 * The merge is shallow: a given `defaults` or `personal` replaces the stored one as a whole, so
 * callers pass the complete part.
 */
export function changeSignatures(mailbox: Mailbox, changes: Partial<Signatures>): void {
  mailbox.records.write('signatures', { ...readSignatures(mailbox), ...changes });
  mailbox.changes.add({
    kind: 'signatures',
    action: ChangeAction.Modify,
    objectId: '',
    folderId: '',
  });
}
