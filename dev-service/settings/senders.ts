import type { SenderIdentities } from 'corvane-request-routes';
import { z } from 'zod';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { Account, AccountStore } from '../state/AccountStore.ts';

const people = z.array(z.object({ email: z.string(), name: z.string().optional() })).default([]);
const delegations = z.object({ pop: people, mailBehalf: people, calendarBehalf: people });

export function aliasesOf({ settings }: Account): string[] {
  return z.array(z.string()).catch([]).parse(settings.aliases);
}

/** The addresses that an account may send from. Its own address is the first alias. */
export function readSenders(accounts: AccountStore, mailbox: Mailbox): SenderIdentities {
  const account = accounts.find(mailbox.account.email);
  const own = account ? [account.email, ...aliasesOf(account)] : [];
  const others = delegations.parse(mailbox.records.read('senders') ?? {});
  return { ...others, alias: own.map((email) => ({ email })) };
}
