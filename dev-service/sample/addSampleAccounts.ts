/*
 * Adds an account for each of the colleagues, with uids counting up from 1001 in list order and a
 * fresh random secret.
 */
import { randomUUID } from 'node:crypto';
import type { AccountStore } from '../state/AccountStore.ts';
import { colleagues } from './people.ts';

/** Opens the mailboxes that a newcomer finds. */
export function addSampleAccounts(accounts: AccountStore): void {
  for (const [index, { email, name: displayName }] of colleagues.entries()) {
    accounts.add({ uid: 1001 + index, email, displayName, secret: randomUUID(), settings: {} });
  }
}
