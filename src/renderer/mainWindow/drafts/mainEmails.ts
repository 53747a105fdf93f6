import { emailKey, isSameEmail } from 'corvane-spec';

// A logout deletes what is stored under the account's id.
const getStorageKey = (accountId: string) => `webmail-main-email:${emailKey(accountId)}`;

/**
 * Notes the address after which an account's backups are named. Somebody who has signed in with an
 * alias has another one in the list of accounts.
 */
export function rememberMainEmail(accountId: string, email: string): void {
  const key = getStorageKey(accountId);
  if (isSameEmail(accountId, email)) localStorage.removeItem(key);
  else localStorage.setItem(key, email);
}

/** For an account that can't be used at the moment, so that its service can't tell. */
export const findMainEmail = (accountId: string): string =>
  localStorage.getItem(getStorageKey(accountId)) ?? accountId;

/** Whether one of the others has the same backups, as an alias and its main address do. */
export function sharesBackups(accountId: string, otherIds: readonly string[]): boolean {
  const email = findMainEmail(accountId);
  return otherIds.some((id) => id !== accountId && isSameEmail(findMainEmail(id), email));
}
