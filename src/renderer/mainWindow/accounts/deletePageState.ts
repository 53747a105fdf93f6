/**
 * Deletes what the views have stored for an account under its address. Drafts stay, whose databases
 * don't name it.
 */
export function deletePageState(accountId: string): void {
  const isOfAccount = (key: string) =>
    [':', '/'].some((separator) => key.toLowerCase().endsWith(separator + accountId.toLowerCase()));
  for (const key of Object.keys(localStorage)) if (isOfAccount(key)) localStorage.removeItem(key);
}
