/*
 * Gathers the addresses that a mailbox may send from, out of three sources: the account with its
 * aliases, linked POP accounts, and mailboxes that others have shared with it. It is computed
 * afresh on each call and changes nothing.
 */
import { PopSendTypes } from 'corvane-interface';
import type { SenderIdentities } from 'corvane-request-routes';
import { z } from 'zod';
import type { Mailbox } from '../mailbox/openMailbox.ts';
import type { Account, AccountStore } from '../state/AccountStore.ts';
import { sharedWithMe } from './delegates.ts';
import { popAccounts } from './mailSettings.ts';

/** With `sendsAs`, recipients do not see the delegate. */
type Delegator = { email: string; name?: string; sendsAs: boolean };

export type Senders = Pick<SenderIdentities, 'alias' | 'pop'> &
  Record<'mailBehalf' | 'calendarBehalf', Delegator[]>;

export function aliasesOf({ settings }: Account): string[] {
  // One entry that is not a string is enough to make the whole list count as empty.
  return z.array(z.string()).catch([]).parse(settings.aliases);
}

/** The addresses that an account may send from. Its own address is the first alias. */
export function readSenders(accounts: AccountStore, mailbox: Mailbox): Senders {
  const account = accounts.find(mailbox.account.email);
  // A mailbox without an account in the store gets no addresses of its own.
  const own = account ? [account.email, ...aliasesOf(account)] : [];
  const delegators = (scope: 'email' | 'calendar') =>
    sharedWithMe
      .read(mailbox)
      .filter(
        ({ relationships, sendMimeType }) =>
          relationships.some((right) => right !== 'LOGIN') && sendMimeType?.[scope] !== false,
      )
      .map(({ value, name, relationships }) => ({
        email: value,
        name,
        sendsAs: relationships.includes('SEND_AS'),
      }));
  return {
    alias: own.map((email) => ({ email })),
    pop: popAccounts
      .read(mailbox)
      .filter(({ sendType }) => sendType !== PopSendTypes.Forbidden)
      .map(({ popAccount }) => ({ email: popAccount })),
    mailBehalf: delegators('email'),
    calendarBehalf: delegators('calendar'),
  };
}
