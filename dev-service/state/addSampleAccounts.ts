/*
 * Fills a new account table with three people; a second run on the same table would fail, because
 * email addresses are unique there.
 */
import { randomUUID } from 'node:crypto';
import type { AccountStore } from './AccountStore.ts';

/** Opens the mailboxes that a newcomer finds. */
export function addSampleAccounts(accounts: AccountStore): void {
  const people = [
    { email: 'clara.whitfield@northmere.example', displayName: 'Clara Whitfield' },
    { email: 'jonas.adeyemi@northmere.example', displayName: 'Jonas Adeyemi' },
    { email: 'mei.tanaka@northmere.example', displayName: 'Mei Tanaka' },
  ];
  for (const [index, person] of people.entries()) {
    // In `startupInfo` this `attachToken` takes the place of the account's secret.
    accounts.add({ ...person, uid: `${1001 + index}`, settings: { attachToken: randomUUID() } });
  }
}
