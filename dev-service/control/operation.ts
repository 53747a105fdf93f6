/*
 * Pairs each control operation's schema with the function that takes its parsed output, and finds
 * the mailbox for an email address.
 */
import { z } from 'zod';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { ServiceContext } from '../ServiceContext.ts';
import { ServiceRefusal } from '../ServiceRefusal.ts';

export const account = z.object({ email: z.string() });

export function operation<Schema extends z.ZodType, Outcome>(
  schema: Schema,
  run: (service: ServiceContext, requested: z.output<Schema>) => Outcome,
) {
  return { schema, run };
}

/**
 * Throws instead of returning undefined, so operations can use the mailbox unchecked.
 */
export function mailboxOf(service: ServiceContext, email: string): Mailbox {
  const mailbox = service.mailboxOf(email);
  if (!mailbox) throw new ServiceRefusal('account.notFound', `There is no mailbox ${email}.`);
  return mailbox;
}
